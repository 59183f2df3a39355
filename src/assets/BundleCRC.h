#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Checksums of bundle files, as stored in "filelist.txt" and "DiffFileList.txt". `crc[i]` belongs to `bundleName[i]`.
struct BundleCRC {
    std::vector<std::string> bundleName;
    std::vector<uint32_t> crc;

    FIELDS(BundleCRC, bundleName, crc)
};

}  // namespace Quillory
