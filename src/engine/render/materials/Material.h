#pragma once

#include "engine/render/materials/Shader.h"
#include "engine/render/materials/ShaderValues.h"

namespace Quillory {

/// The contents of a ".mat" file.
struct MaterialFile {
    std::string name;
    std::string shader;
    int renderQueue = -1;
    std::vector<std::string> keywords;
    std::map<std::string, float> floats;
    std::map<std::string, Color> colors;
    std::map<std::string, Vector4> vectors;
    std::map<std::string, AssetRef<Texture>> textures;
    /// Textures that are in the same bundle as the material. Each value is the name of an image, not an asset path,
    /// because loading the image by its path would keep the bundle loaded forever.
    std::map<std::string, std::string> ownTextures;

    FIELDS(MaterialFile, name, shader, renderQueue, keywords, floats, colors, vectors, textures, ownTextures)
};

/// A shader and the values of its properties. `std::make_shared<Material>(*other)` creates an independent copy.
class Material : public SharedAsset, public ShaderValues {
public:
    static constexpr std::string_view kAssetKind = "material";
    static constexpr int kOpaqueQueue = 2000, kLastOpaqueQueue = 2500, kTransparentQueue = 3000;

    Material() = default;
    /// `shaderName` can be the name of a shader asset or of a built-in shader.
    explicit Material(std::string shaderName) : SharedAsset(shaderName), mShaderName(std::move(shaderName)) {}
    explicit Material(const AssetRef<Shader>& shader) { SetShader(shader); }
    explicit Material(const AssetSource& source);

    /// Materials with a lower number are drawn first. If -1, the shader's own `queue` applies.
    int renderQueue = -1;

    const std::string& ShaderName() const { return mShaderName; }
    /// Returns null if there is neither a shader asset nor a built-in shader with this name.
    Shader* GetShader() const;
    /// `SetShader` and `SetShaderName` keep the values and keywords of the material.
    void SetShader(const AssetRef<Shader>& shader);
    void SetShaderName(std::string name);

    /// Returns whether the material has a value for this property, or its shader has a default.
    bool HasProperty(PropertyId id) const { return Find(id) || DeclaredDefault(id); }
    float GetFloat(PropertyId id) const;
    int32_t GetInt(PropertyId id) const { return ToInt(GetFloat(id)); }
    Vector4 GetVector(PropertyId id) const;
    Color GetColor(PropertyId id) const;

private:
    const Vector4* DeclaredDefault(PropertyId id) const;

    std::string mShaderName;
    /// Cached result of looking up the shader. Not set before the first lookup.
    mutable std::optional<std::shared_ptr<Shader>> mShader;
};

}  // namespace Quillory
