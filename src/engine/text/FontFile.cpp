/*
 * Parses a font's JSON description and throws the first error found, so a returned object has at
 * least one entry in `files`, while `bold` may be empty.
 */
#include "engine/text/FontFile.h"

namespace Quillory {

FontFile FontFile::Read(std::string_view text) {
    std::string error;
    const std::optional<Json> json = Json::Parse(text, error);
    if (!json) throw Error(error);
    FontFile file;
    std::vector<std::string> errors;
    FieldContext context{.errors = &errors};
    Fields().Read(*json, &file, context);
    if (!errors.empty()) throw Error(errors[0]);
    if (file.files.empty()) throw Error("the font lists no files");
    return file;
}

}  // namespace Quillory
