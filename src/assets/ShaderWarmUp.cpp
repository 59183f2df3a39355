#include "assets/AssetServices.h"
#include "assets/Bundles.h"
#include "assets/bundle/ShaderVariantCollection.h"
#include "engine/render/materials/Material.h"
#include "engine/render/materials/Shader.h"

namespace Quillory {

namespace {

/// Holds a material for each shader until the game ends.
class ShaderHolder final : public Component {
public:
    std::vector<Material> materials;
};

/// Shaders that the engine itself uses.
constexpr const char* BUILTIN_SHADER_NAMES[] = {
    "Common/Sprites/Default",
    "Unlit/Texture",
    "Standard",
    "Skybox/Procedural",
    "Legacy Shaders/VertexLit",
    "Legacy Shaders/Particles/Alpha Blended Premultiply",
};

}  // namespace

void Bundles::ParserShaderBundle() {
    const auto bundle = Load(BUNDLENAME_SHADER);
    AssetBundle* shaders = bundle ? bundle->assetBundle() : nullptr;
    if (!shaders) return;

    // Compile the shaders in advance, with the keywords that the game uses.
    if (const auto* collection = bundle->LoadAsset<ShaderVariantCollection>("ShaderVariants")) {
        const auto& warmUp = Runtime::State<AssetServices>().warmUpShader;
        for (const ShaderVariant& variant : collection->variants) warmUp(variant.shader, variant.keywords);
        Debug::Log("ShaderVariantCollection WarmUp Finish");
    }

    // Load all shaders of the bundle, which is never released, so they stay loaded. Also create a material for each of
    // them and for each built-in shader.
    SceneObject& object = SceneObject::Create("Shaders");
    object.DontDestroyOnLoad();
    auto& holder = object.AddComponent<ShaderHolder>();
    for (const auto& shader : shaders->LoadAllAssets(kAssetClass<Shader>)) {
        holder.materials.emplace_back(shader->As<Shader>()->Name());
    }
    for (const char* name : BUILTIN_SHADER_NAMES) holder.materials.emplace_back(std::string(name));
}

}  // namespace Quillory
