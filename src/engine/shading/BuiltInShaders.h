#pragma once

#include <string_view>
#include <vector>

namespace Quillory {

/// The files of `shaders/`, which the build puts into the program: the first screen is drawn before any bundle is
/// there.
class BuiltInShaders {
public:
    /// "UI/Default" is the file "shaders/UI/Default.shader". Empty for none.
    static std::string_view Text(std::string_view name);
    /// What `#include Lighting` stands for: "shaders/Lighting.glsl". Empty for none.
    static std::string_view Library(std::string_view name);
    static std::vector<std::string_view> Names();
};

}  // namespace Quillory
