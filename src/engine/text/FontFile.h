#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Content of a ".font" file. Each entry is the path of a font file in the content, or the name of an installed font.
struct FontFile {
    std::vector<std::string> files;
    /// Fonts for bold text. Characters that they don't contain come from `files`.
    std::vector<std::string> bold;

    FIELDS(FontFile, files, bold)

    /// Throws `Error` if the text is malformed or lists no files.
    static FontFile Read(std::string_view text);
};

}  // namespace Quillory
