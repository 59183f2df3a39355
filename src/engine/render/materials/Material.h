#pragma once

#include "engine/render/materials/Shader.h"
#include "engine/render/materials/ShaderValues.h"

namespace Quillory {

/// A material as it stands in a ".mat" file.
struct MaterialFile {
    std::string name;
    std::string shader;
    int renderQueue = -1;
    std::vector<std::string> keywords;
    std::map<std::string, float> floats;
    std::map<std::string, Color> colors;
    std::map<std::string, Vector4> vectors;
    std::map<std::string, AssetRef<Texture>> textures;
    /// Pictures of its own bundle, by their names there. Loaded by path, they would keep that bundle in use for ever.
    std::map<std::string, std::string> ownTextures;

    FIELDS(MaterialFile, name, shader, renderQueue, keywords, floats, colors, vectors, textures, ownTextures)
};

/// A shader with its values. `std::make_shared<Material>(*other)` is a copy with values of its own.
class Material : public SharedAsset, public ShaderValues {
public:
    static constexpr std::string_view kAssetKind = "material";
    static constexpr int kOpaqueQueue = 2000, kLastOpaqueQueue = 2500, kTransparentQueue = 3000;

    Material() = default;
    /// By the shader's name, which may be that of one built into the renderer.
    explicit Material(std::string shaderName) : SharedAsset(shaderName), mShaderName(std::move(shaderName)) {}
    explicit Material(const AssetRef<Shader>& shader) { SetShader(shader); }
    explicit Material(const AssetSource& source);

    /// Lower ones are drawn first; -1 for that of the shader.
    int renderQueue = -1;

    const std::string& ShaderName() const { return mShaderName; }
    /// None when neither the content nor the engine has one of that name.
    Shader* GetShader() const;
    /// The values and keywords stay.
    void SetShader(const AssetRef<Shader>& shader);
    void SetShaderName(std::string name);

    /// What the shader declares counts too, with its default.
    bool HasProperty(PropertyId id) const { return Find(id) || Declared(id); }
    float GetFloat(PropertyId id) const;
    int32_t GetInt(PropertyId id) const { return ToInt(GetFloat(id)); }
    Vector4 GetVector(PropertyId id) const;
    Color GetColor(PropertyId id) const;

private:
    const Vector4* Declared(PropertyId id) const;

    std::string mShaderName;
    /// Looked for once.
    mutable std::optional<std::shared_ptr<Shader>> mShader;
};

}  // namespace Quillory
