#pragma once

#include <optional>
#include <string>

namespace Quillory {

/// The texts that belong to the installed program itself and need no bundles: "Resources/NAME.txt" in the application's
/// data.
class Resources {
public:
    /// None when there is no such text.
    static std::optional<std::string> Text(const std::string& name);
};

}  // namespace Quillory
