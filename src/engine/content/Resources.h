#pragma once

#include <memory>
#include <optional>
#include <string>

namespace Quillory {

class ObjectTemplate;

/// What belongs to the installed program itself and needs no bundles: "Resources/NAME.txt" in the application's data.
class Resources {
public:
    /// None when there is no such text.
    static std::optional<std::string> Text(const std::string& name);
    /// Reads the text anew with each call. None when there is none; an error line too when it is broken.
    static std::shared_ptr<const ObjectTemplate> LoadTemplate(const std::string& name);
};

}  // namespace Quillory
