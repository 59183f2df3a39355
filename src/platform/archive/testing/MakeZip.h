#pragma once

#include <string>
#include <vector>

namespace Quillory {

struct ZipEntry {
    std::string path;
    std::string bytes;
    /// If set, the entry is a symbolic link to this path.
    std::string linkTo = {};
};

std::string MakeZip(const std::vector<ZipEntry>& entries);

}  // namespace Quillory
