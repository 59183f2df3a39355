#include "battle/actors/skins/CombineSkinTool.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/GameLayers.h"
#include "battle/SceneHelpers.h"
#include "battle/actors/skins/GlobalSkinDataCache.h"
#include "battle/actors/skins/SkinAttachments.h"
#include "battle/effects/QualityLevelManager.h"
#include "core/managers/AppParams.h"
#include "core/profiling/ProfilerFactory.h"
#include "core/strings/StringFunctions.h"
#include "engine/render/LODGroup.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

namespace {

const char* NameOf(CombineSkinTool::SkinType kind) {
    constexpr const char* kNames[] = {"EyeDecoration", "Cloth", "BackDecoration", "Body", "HeadDecoration", "Head"};
    const auto index = static_cast<size_t>(kind) - 1;
    return index < std::size(kNames) ? kNames[index] : "";
}

Texture* MapOf(const Renderer& part, PropertyId map) {
    return part.SharedMaterial() ? part.SharedMaterial()->GetTexture(map) : nullptr;
}

/// Copies those textures of a part that the shared material doesn't have yet, and the part's exposure.
void CopyDetails(const Material& part, Material& shared) {
    shared.SetFloat("_Exposure", part.GetFloat("_Exposure"));
    shared.SetFloat("_Exposure_Specular", 0.5f);
    for (const PropertyId map : {"_MaskMap", "_BumpMap", "_BRDF"}) {
        if (!shared.GetTexture(map) && part.GetTexture(map)) shared.Set(map, *part.Find(map));
    }
}

void setLayer(SceneObject& object, int32_t playerIndex, bool isFriend) {
    const GameEntity* player = LocalPlayer();
    if (isFriend && player && player->Index() == static_cast<uint64_t>(playerIndex)) return;
    const auto& layers = BattleLayers();
    object.SetLayer(isFriend ? layers._player_outline_friend_layer : layers._player_outline_enemy_layer);
}

}  // namespace

/// Finds a character's bones by name. All characters of the same type share one list of bone names. Only a character
/// with a different number of bones uses its own list.
class CombineSkinTool::Skeleton {
public:
    explicit Skeleton(Transform& root) {
        Gather(root);
        GlobalSkinDataCache& cache = GlobalSkinDataCache::Get();
        const std::string& type = (root.Parent() ? *root.Parent() : root).Object().Name();
        cache.AddPlayerBoneNames(type, rootNames);
        if (const auto& known = *cache.GetPlayerBoneNames(type); known.size() == rootNames.size()) rootNames = known;
    }

    /// Returns the character's bone with the same name as `bone`. If there is none, returns the root. Don't skip a
    /// missing bone, because this would change the indices of the bones after it.
    Transform* Match(const Ref<Transform>& bone) const {
        const auto found = bone ? std::ranges::find(rootNames, bone->Object().Name()) : rootNames.end();
        return rootBones[found == rootNames.end() ? 0 : found - rootNames.begin()];
    }

private:
    void Gather(Transform& bone) {
        rootBones.push_back(&bone);
        rootNames.push_back(bone.Object().Name());
        for (Transform* child : bone.Children()) {
            if (child->Object().ActiveSelf()) Gather(*child);
        }
    }

    std::vector<Transform*> rootBones;
    std::vector<std::string> rootNames;
};

bool CombineSkinTool::Outfit::AddPart(SkinType kind, const std::string& path) {
    key += path;
    const SkinnedMeshRenderer* renderer = GlobalSkinDataCache::Get().GetSkinMeshRenderer(path);
    if (!renderer || !renderer->mesh) return false;
    if (!parts.empty() && parts.back().kind == kind) parts.pop_back();
    parts.push_back({kind, path, renderer});
    return true;
}

Rect CombineSkinTool::CoordinatesOf(SkinType kind) const {
    constexpr Rect kPlaces[] = {{0.25f, 0.5f, 0.25f, 0.25f}, {0.5f, 0, 0.5f, 0.5f}, {0.5f, 0.5f, 0.5f, 0.5f},
                                {0.25f, 0.25f, 0.5f, 0.5f},  {0, 0.5f, 0.5f, 0.5f}, {0, 0, 0.5f, 0.5f}};
    const auto index = static_cast<size_t>(kind) - 1;
    return needCombineTexture && index < std::size(kPlaces) ? kPlaces[index] : Rect{0, 0, 1, 1};
}

void CombineSkinTool::CombineSkinnedMeshRenderer(Rows& skinDatas, SceneObject& root, int32_t playerIndex,
                                                 bool isFriend) {
    if (!AppParams::OpenRender) return;
    const auto profiler = ProfilerFactory::GetAndStartProfiler("CombineSkinTool::CombineSkinnedMeshRenderer");
    Clear();
    std::erase(skinDatas, nullptr);
    std::ranges::stable_sort(skinDatas, {}, &PbProtocol::SkinInfosData::classify);

    // Each skin has a detailed model, and a simple one that is shown from a distance.
    Outfit fine, coarse;
    for (const auto* row : skinDatas) {
        const auto kind = static_cast<SkinType>(row->classify);
        if (row->model_path.empty() || !fine.AddPart(kind, row->model_path)) continue;
        const std::string path = ReplaceAll(row->model_path, "_LOD0", "_LOD1");
        if (!coarse.AddPart(kind, path))
            Debug::LogError("Skin Model LOD1 has No SkinnedMeshRenderer !!! Model：{0}", path);
    }

    if (auto* target = root.GetComponent<SkinnedMeshRenderer>()) {
        targetSkinnedMeshRenderer = target;
        const Skeleton skeleton(root.GetTransform());
        // Merge the detailed skins into one mesh with one material.
        SetMaterial(*target, fine);
        const Color headColor = GlobalSkinDataCache::Get().GetColor(playerIndex);
        target->SharedMaterial()->SetColor("_ChangeColor", headColor);
        Dress(*target, fine, skeleton);
        setLayer(root, playerIndex, isFriend);
        SetBlendShape(*target->mesh, fine);
        if (needCombineTexture) {
            // If a part has no texture, the character keeps the texture of its last part, and the steps below are
            // skipped.
            const bool areAllTexturesCombined =
                CombineTexture(fine, mBaseAtlas, "_BaseMap") && CombineTexture(fine, mMaskAtlas, "_MaskMap");
            if (!areAllTexturesCombined) return Clear();
        }

        // Do the same for the simple skins, and use the same material.
        const Transform* node = root.GetTransform().Find("ModelNode_LOD1");
        if (auto* far = node ? node->Object().GetComponent<SkinnedMeshRenderer>() : nullptr) {
            setLayer(node->Object(), playerIndex, isFriend);
            Dress(*far, coarse, skeleton);
            root.GetOrAddComponent<LODGroup>().SetLODs(
                {{.height = 0.2f, .renderers = {target}}, {.height = 0, .renderers = {far}}});
            far->materials = target->materials;
        }
    }
    SkinAttachments::CreateAdditionalSkin(skinDatas, root, isFriend);
    SkinAttachments::CreateSuitSkinGfx(root, skinDatas);
}

std::vector<Vector2> CombineSkinTool::PlaceInAtlas(const Outfit& outfit) const {
    std::vector<Vector2> uvs;
    for (const Part& part : outfit.parts) {
        const Rect region = CoordinatesOf(part.kind);
        const auto& partUVs = GlobalSkinDataCache::Get().GetSkinUV(part.path, *part.renderer);
        // The merged mesh contains all vertices of a part once per sub-mesh.
        for (size_t subMesh = 0; subMesh < part.renderer->mesh->SubMeshCount(); ++subMesh) {
            for (const Vector2 uv : partUVs)
                uvs.push_back({Lerp(region.x, region.XMax(), uv.x), Lerp(region.y, region.YMax(), uv.y)});
        }
    }
    return uvs;
}

/// Merges the meshes of all parts into `target`, and binds them to the character's skeleton.
void CombineSkinTool::Dress(SkinnedMeshRenderer& target, const Outfit& outfit, const Skeleton& skeleton) const {
    GlobalSkinDataCache& cache = GlobalSkinDataCache::Get();
    std::vector<CombineInstance> combineInstances;
    target.bones.clear();
    for (const Part& part : outfit.parts) {
        const Mesh& mesh = *part.renderer->mesh;
        const auto& bones = part.renderer->bones;
        // The merged mesh will contain all vertices and bind poses of this mesh once per sub-mesh, so repeat the bones
        // as well.
        for (size_t subMesh = 0; subMesh < mesh.SubMeshCount(); ++subMesh) {
            combineInstances.push_back({&mesh, subMesh});
            for (size_t i = 0; i < mesh.Data().bindPoses.size(); ++i)
                target.bones.emplace_back(skeleton.Match(i < bones.size() ? bones[i] : nullptr));
        }
    }
    target.bonesPerVertex = 2;
    target.rootBone = &target.GetTransform();
    target.mesh = cache.GetMergedSkinMesh(outfit.key, combineInstances);

    if (!cache.GetMergedSkinUV(outfit.key)) cache.AddMergedSkinUV(outfit.key, PlaceInAtlas(outfit));
    target.mesh->Edit([&](MeshData& data) {
        data.uv[0] = *cache.GetMergedSkinUV(outfit.key);
        // The cache keeps the coordinates even after it has released the meshes. If a skin has changed since then,
        // their number differs, and the mesh would be invalid.
        data.uv[0].resize(data.vertices.size());
    });
}

/// Creates the material that all parts share. By design, its "_BaseMap" is that of the last part that has one, but each
/// of the other textures is that of the first part that has one.
void CombineSkinTool::SetMaterial(SkinnedMeshRenderer& target, const Outfit& outfit) {
    const auto material = std::make_shared<Material>(std::string(GetCharacterShader(false)));
    target.materials = {material};
    // Without a scriptable render pipeline (SRP), the material has no other textures, and no second light.
    const bool usesSRP = QualityLevelManager::UsingSRP();
    for (const Part& part : outfit.parts) {
        const Material* own = part.renderer->SharedMaterial();
        if (!own) {
            Debug::LogError("SharedMaterial is null. Please check material in project!");
            continue;
        }
        if (own->GetTexture("_BaseMap")) material->Set("_BaseMap", *own->Find("_BaseMap"));
        if (usesSRP) CopyDetails(*own, *material);
    }
    if (!usesSRP) return;
    material->SetFloat("_Enable2ndDirLight", 1);
    material->EnableKeyword("ENABLE_2ND_DIRLIGHT");
    target.shadowCastingMode = ShadowCastingMode::On;
}

/// Adds the blend shapes of all parts. The merged mesh contains a copy of a part's vertices for each of its sub-meshes,
/// so it also gets a copy of the part's blend shapes for each of them.
void CombineSkinTool::SetBlendShape(Mesh& merged, const Outfit& outfit) {
    std::vector<BlendShape> shapes;
    size_t firstVertex = 0;
    for (const Part& part : outfit.parts) {
        const Mesh& mesh = *part.renderer->mesh;
        for (size_t subMesh = 0; subMesh < mesh.SubMeshCount(); ++subMesh) {
            for (const BlendShape& shape : mesh.Data().blendShapes) {
                // A blend shape has one delta for each vertex of the mesh. Those of all other vertices are 0.
                std::vector<Vector3> deltas(firstVertex);
                deltas.insert(deltas.end(), shape.deltaVertices.begin(), shape.deltaVertices.end());
                deltas.resize(merged.VertexCount());
                shapes.push_back({shape.name, std::move(deltas)});
            }
            firstVertex += mesh.VertexCount();
        }
    }
    if (!shapes.empty()) merged.Edit([&](MeshData& data) { data.blendShapes = std::move(shapes); });
}

/// Adds the textures of all parts to the atlas. Returns false if a part has none. Only logs an error if it lacks the
/// base texture.
bool CombineSkinTool::CombineTexture(const Outfit& outfit, SkinAtlas& atlas, PropertyId map) const {
    for (const Part& part : outfit.parts) {
        const AssetRef<Texture> texture = MapOf(*part.renderer, map);
        if (!texture) {
            if (&atlas == &mBaseAtlas) Debug::LogError("{0}{1}", part.renderer->Object().Name(), NameOf(part.kind));
            return false;
        }
        const Rect region = CoordinatesOf(part.kind);  // In the atlas, from 0 to 1.
        atlas.Add(texture.Share(), region.x, region.y);
    }
    return true;
}

void CombineSkinTool::SetTexture(float) {
    if (!mBaseAtlas.IsCompleted() || !mMaskAtlas.IsCompleted()) return;
    if (Material* material = targetSkinnedMeshRenderer ? targetSkinnedMeshRenderer->SharedMaterial() : nullptr) {
        if (auto atlas = mBaseAtlas.Finish()) material->SetTexture("_BaseMap", std::move(atlas));
        if (auto atlas = mMaskAtlas.Finish()) material->SetTexture("_MaskMap", std::move(atlas));
    }
    Clear();
    if (FightGame* battle = GetFightGame())
        battle->coreSchedule().RemoveFrameUpdator(Bind<&CombineSkinTool::SetTexture>(this));
}

void CombineSkinTool::Clear() {
    targetSkinnedMeshRenderer = nullptr;
    mBaseAtlas.Finish();
    mMaskAtlas.Finish();
}

}  // namespace Quillory
