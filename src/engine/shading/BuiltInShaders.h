#pragma once

#include <string_view>
#include <vector>

namespace Quillory {

/// The files in `shaders/`. They are built into the program, because the first screen is drawn before any bundle is
/// available.
class BuiltInShaders {
public:
    /// Returns the text of a shader, for example of "shaders/UI/Default.shader" for "UI/Default". Empty if there is
    /// none.
    static std::string_view Text(std::string_view name);
    /// Returns the text for an `#include`, for example of "shaders/Lighting.glsl" for "Lighting". Empty if there is
    /// none.
    static std::string_view Library(std::string_view name);
    static std::vector<std::string_view> Names();
};

}  // namespace Quillory
