/*
 * Fills a material from its file and answers property reads in a fixed order: the material's own
 * value, then the default that the shader declares, then whatever `ShaderValues` returns. The
 * shader is looked up by name when first needed, and the result is kept until the shader or its
 * name is set again.
 */
#include "engine/render/materials/Material.h"

namespace Quillory {

Material::Material(const AssetSource& source) {
    const auto file = ReadRecord<MaterialFile>(source.bytes, std::string(source.name));
    if (!file) throw Error("not a valid material");
    SetName(file->name.empty() ? std::string(source.title) : file->name);
    mShaderName = file->shader;
    renderQueue = file->renderQueue;
    for (const std::string& keyword : file->keywords) EnableKeyword(keyword);
    for (const auto& [name, value] : file->floats) SetFloat(name, value);
    for (const auto& [name, value] : file->colors) SetColor(name, value);
    for (const auto& [name, value] : file->vectors) SetVector(name, value);
    for (const auto& [name, value] : file->textures) SetTexture(name, value);
    // `textures` refers to assets with a path. `ownTextures` contains the names of images in the material's own bundle.
    for (const auto& [name, entry] : file->ownTextures) {
        const auto image = source.bundle ? source.bundle->LoadAsset(entry, &kAssetClass<Texture>) : nullptr;
        if (!image) throw Error("the image " + entry + " is missing");
        SetTexture(name, std::static_pointer_cast<Texture>(image->Value()));
    }
}

Shader* Material::GetShader() const {
    // This tests the optional, not the pointer in it. A lookup that found nothing is therefore
    // cached too, and isn't repeated for each property read.
    if (!mShader) mShader = Shader::Find(mShaderName);
    return mShader->get();
}

void Material::SetShader(const AssetRef<Shader>& shader) {
    mShaderName = shader ? shader->Name() : "";
    // This fills the cache, so `GetShader` uses this very shader and doesn't search by name.
    mShader = shader.Share();
}

void Material::SetShaderName(std::string name) {
    mShaderName = std::move(name);
    // The cached shader belongs to the old name.
    mShader.reset();
}

const Vector4* Material::DeclaredDefault(PropertyId id) const {
    const Shader* shader = GetShader();
    return shader ? shader->DefaultOf(id) : nullptr;
}

float Material::GetFloat(PropertyId id) const {
    // If the material has its own value, the shader isn't even looked up.
    const Vector4* declared = Find(id) ? nullptr : DeclaredDefault(id);
    // Defaults are vectors, and a float property uses x.
    return declared ? declared->x : ShaderValues::GetFloat(id);
}

Vector4 Material::GetVector(PropertyId id) const {
    const Vector4* declared = Find(id) ? nullptr : DeclaredDefault(id);
    return declared ? *declared : ShaderValues::GetVector(id);
}

Color Material::GetColor(PropertyId id) const {
    const Vector4* declared = Find(id) ? nullptr : DeclaredDefault(id);
    return declared ? Color{declared->x, declared->y, declared->z, declared->w} : ShaderValues::GetColor(id);
}

REGISTER_ASSET(Material)

}  // namespace Quillory
