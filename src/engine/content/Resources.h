#pragma once

#include <memory>
#include <optional>
#include <string>

namespace Quillory {

class ObjectTemplate;

/// Text files that are installed with the program instead of being in a bundle: "Resources/NAME.txt" in the
/// application's data folder.
class Resources {
public:
    /// Returns nothing if there is no such file.
    static std::optional<std::string> Text(const std::string& name);
    /// Reads the file on every call. Returns null if the file is missing or malformed; a malformed file is also logged
    /// as an error.
    static std::shared_ptr<const ObjectTemplate> LoadTemplate(const std::string& name);
};

}  // namespace Quillory
