#include "engine/shading/BuiltInShaders.h"

namespace Quillory {

namespace {

struct BuiltInFile {
    std::string_view name, extension, text;
};

constexpr BuiltInFile kBuiltInFiles[] = {
#include "engine/shading/ShaderFiles.inc"
};

/// Aliases under which the game requests built-in shaders.
constexpr std::pair<std::string_view, std::string_view> kShaderAliases[] = {
    {"Quillory/UI/Default", "UI/Default"},
    {"Standard", "Quillory/Lit"},
    {"Legacy Shaders/VertexLit", "Quillory/Lit"},
    {"Unlit/Texture", "Quillory/Unlit"},
    {"Skybox/Procedural", "Quillory/Sky"},
    {"Legacy Shaders/Particles/Alpha Blended Premultiply", "Quillory/Particle"},
};

std::string_view BuiltInText(std::string_view name, std::string_view extension) {
    for (const BuiltInFile& file : kBuiltInFiles) {
        if (file.name == name && file.extension == extension) return file.text;
    }
    return {};
}

}  // namespace

std::string_view BuiltInShaders::Text(std::string_view name) {
    for (const auto& [alias, builtInName] : kShaderAliases) {
        if (name == alias) name = builtInName;
    }
    return BuiltInText(name, ".shader");
}

std::string_view BuiltInShaders::Library(std::string_view name) {
    return BuiltInText(name, ".glsl");
}

std::vector<std::string_view> BuiltInShaders::Names() {
    std::vector<std::string_view> names;
    for (const BuiltInFile& file : kBuiltInFiles) {
        if (file.extension == ".shader") names.push_back(file.name);
    }
    return names;
}

}  // namespace Quillory
