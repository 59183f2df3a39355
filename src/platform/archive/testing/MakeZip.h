#pragma once

#include <string>
#include <vector>

namespace Quillory {

struct ZipEntry {
    std::string path;
    std::string bytes;
    /// Makes the entry a symbolic link to this.
    std::string linkTo;
};

std::string MakeZip(const std::vector<ZipEntry>& entries);

}  // namespace Quillory
