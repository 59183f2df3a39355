#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// A font as it stands in a ".font" file. Each entry is the path of a font file in the content, or the name of an
/// installed one.
struct FontFile {
    std::vector<std::string> files;
    /// Tried first for bold text.
    std::vector<std::string> bold;

    FIELDS(FontFile, files, bold)

    /// Throws `Error` with the reason.
    static FontFile Read(std::string_view text);
};

}  // namespace Quillory
