#pragma once

#include <cstdlib>
#include <gtest/gtest.h>
#include <system_error>

namespace Quillory {

/// Creates an empty folder for one test. Its name is random, because a process ID isn't unique: a killed test may have
/// left files under the same ID, and a test in another container may have the same one.
inline std::string MakeTestFolder() {
    std::string folder = ::testing::TempDir() + "quillory-test-XXXXXX";
    if (!::mkdtemp(folder.data())) throw std::system_error(errno, std::generic_category(), folder);
    return folder;
}

}  // namespace Quillory
