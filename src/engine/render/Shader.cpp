/*
 * Splits a shader asset into name and text, and loads shaders by name.
 */
#include "engine/render/Shader.h"

namespace Quillory {

Shader::Shader(const AssetSource& source) : SharedAsset(source.bytes.substr(0, source.bytes.find('\n'))) {
    // Without a line break, the text is empty.
    mText = source.bytes.substr(std::min(Name().size() + 1, source.bytes.size()));
}

std::shared_ptr<Shader> Shader::Find(const std::string& name) {
    return AssetPaths::Load<Shader>("Shader/" + name);
}

REGISTER_ASSET(Shader)

}  // namespace Quillory
