#pragma once

#include <cstdlib>
#include <gtest/gtest.h>
#include <system_error>

namespace Quillory {

/// Makes an empty folder for one test. A number of the process would not do: who had it before may have been killed and
/// left files, and programs in two containers may have the same.
inline std::string MakeTestFolder() {
    std::string folder = ::testing::TempDir() + "quillory-test-XXXXXX";
    if (!::mkdtemp(folder.data())) throw std::system_error(errno, std::generic_category(), folder);
    return folder;
}

}  // namespace Quillory
