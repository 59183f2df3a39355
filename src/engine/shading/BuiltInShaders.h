#pragma once

#include <string_view>
#include <vector>

namespace Quillory {

/// The shaders in `shaders/`, which are compiled into the program because the first screen is drawn before any bundle
/// is available.
class BuiltInShaders {
public:
    /// Returns the source of a shader; empty if there is none. For example, the name "UI/Default" stands for
    /// "shaders/UI/Default.shader".
    static std::string_view Text(std::string_view name);
    /// Returns the source for an `#include`; empty if there is none. For example, the name "Lighting" stands for
    /// "shaders/Lighting.glsl".
    static std::string_view Library(std::string_view name);
    static std::vector<std::string_view> Names();
};

}  // namespace Quillory
