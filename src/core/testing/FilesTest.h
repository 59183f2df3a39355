#pragma once

#include "core/CoreServices.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

/// Base class for tests that define their assets as strings: `files` maps asset paths to contents.
class FilesTest : public GameTest {
protected:
    FilesTest() {
        Runtime::State<CoreServices>().assetBytes = [this](const std::string& path) -> std::optional<std::string> {
            const auto file = files.find(path);
            return file == files.end() ? std::nullopt : std::optional(file->second);
        };
    }

    std::map<std::string, std::string> files;
};

}  // namespace Quillory
