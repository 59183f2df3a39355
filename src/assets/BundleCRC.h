#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// A list of check values, "filelist.txt" or "DiffFileList.txt": names and values side by side.
struct BundleCRC {
    std::vector<std::string> bundleName;
    std::vector<uint32_t> crc;

    FIELDS(BundleCRC, bundleName, crc)
};

}  // namespace Quillory
