#pragma once

#include <memory>
#include <optional>
#include <string>

namespace Quillory {

class ObjectTemplate;

/// Texts that are installed with the program and need no bundles: "Resources/NAME.txt" in the application's data
/// folder.
class Resources {
public:
    /// Returns nothing if there is no such text.
    static std::optional<std::string> Text(const std::string& name);
    /// Reads the file on every call. Returns null if it is missing or malformed. Only the latter is logged as an error.
    static std::shared_ptr<const ObjectTemplate> LoadTemplate(const std::string& name);
};

}  // namespace Quillory
