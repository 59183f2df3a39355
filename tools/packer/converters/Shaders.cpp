#include "../Converter.h"
#include "engine/render/materials/Shader.h"
#include "engine/shading/ParsedShader.h"

namespace Quillory {

/// Converts a shader: "Shader/Unlit/Texture.shader" becomes "Unlit/Texture". Checks only the file's structure, because
/// shader code is compiled on the device.
void ConvertShader(const Source& source, std::string bytes, BundleDraft& bundle) {
    constexpr std::string_view kFolder = "Shader/";
    ParsedShader::Parse(bytes);
    std::string name = source.relativePath;
    if (name.starts_with(kFolder)) name.erase(0, kFolder.size());
    bundle.Add(source, Shader::kAssetKind, name + "\n" + bytes);
}

REGISTER_CONVERTER(Shader, ".shader", TargetBundle::Shaders, ConvertShader)

}  // namespace Quillory
