#include "engine/scenery/MeshCombiner.h"

#include "engine/render/LODGroup.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

size_t DrawnSubMeshes(const MeshRenderer& renderer) {
    return std::min(renderer.mesh->SubMeshCount(), renderer.materials.size());
}

/// Returns whether the renderer's mesh would look the same as a part of a larger mesh.
bool CanBeMerged(const MeshRenderer& renderer) {
    // One renderer draws the merged mesh, so it can't keep shader values that only apply to this part.
    const bool hasOwnLightmap = renderer.lightmapScaleOffset != Vector4{1, 1, 0, 0};
    if (!renderer.properties.IsEmpty() || hasOwnLightmap) return false;

    // Nor can it hide or deform this part.
    const bool isInLODGroup = renderer.Object().GetComponentInParent<LODGroup>() != nullptr;
    const bool hasBones = !renderer.mesh->Data().bindPoses.empty();
    if (isInLODGroup || hasBones) return false;

    // Each material must belong to a sub-mesh. Transparent objects must be sorted by distance, one by one.
    if (renderer.materials.size() != DrawnSubMeshes(renderer) || renderer.materials.empty()) return false;
    return std::ranges::all_of(renderer.materials, [](const AssetRef<Material>& material) {
        return material && material->renderQueue < Material::kTransparentQueue;
    });
}

/// Sub-meshes of a cell that are merged into one.
struct MergedPart {
    /// Renderer of the first sub-mesh. All others have the same layer and shadow settings.
    const MeshRenderer* first;
    AssetRef<Material> material;
    std::vector<CombineInstance> instances;

    bool CanInclude(const MeshRenderer& renderer, const Material* itsMaterial) const {
        return material.Get() == itsMaterial && first->Object().Layer() == renderer.Object().Layer() &&
               first->shadowCastingMode == renderer.shadowCastingMode &&
               first->receiveShadows == renderer.receiveShadows;
    }
};

/// Divides the sub-meshes of a cell into groups that can each be merged into one mesh.
std::vector<MergedPart> PartsOf(const std::vector<MeshRenderer*>& originals, const Matrix4x4& worldToCell) {
    std::vector<MergedPart> parts;
    for (const MeshRenderer* original : originals) {
        const Matrix4x4 toCell = worldToCell * original->GetTransform().LocalToWorldMatrix();
        for (size_t i = 0; i < DrawnSubMeshes(*original); ++i) {
            const AssetRef<Material>& material = original->materials[i];
            auto part = std::ranges::find_if(
                parts, [&](const MergedPart& candidate) { return candidate.CanInclude(*original, material.Get()); });
            if (part == parts.end()) part = parts.insert(part, {.first = original, .material = material});
            part->instances.push_back({original->mesh.Get(), i, toCell});
        }
    }
    return parts;
}

/// Creates an object below the cell's object that draws the merged mesh.
void AddRenderer(SceneObject& cell, const MergedPart& part, MeshData mesh) {
    // Use a prefix, because a material may have the same name as the scene. Code that looks up an object by the name of
    // the scene must not find this one.
    SceneObject& object = SceneObject::Create("Combined " + part.material->Name(), &cell.GetTransform());
    object.SetLayer(part.first->Object().Layer());
    auto& renderer = object.AddComponent<MeshRenderer>();
    renderer.mesh = std::make_shared<Mesh>(std::move(mesh));
    renderer.materials = {part.material};
    renderer.shadowCastingMode = part.first->shadowCastingMode;
    renderer.receiveShadows = part.first->receiveShadows;
}

}  // namespace

void CombinedCell::SetCombined(bool combined) {
    if (combined == IsCombined()) return;
    ShowOriginals(!combined);
    Object().SetActive(combined);
}

void CombinedCell::ShowOriginals(bool visible) const {
    for (const Ref<MeshRenderer>& original : mOriginals) {
        if (original) original->SetEnabled(visible);
    }
}

std::vector<MeshRenderer*> MeshCombiner::Search() {
    std::vector<MeshRenderer*> found =
        (searchParent ? *searchParent : Object()).GetComponentsInChildren<MeshRenderer>();
    std::erase_if(found, [&](const MeshRenderer* renderer) {
        return !renderer->Enabled() || !renderer->mesh || !(layerMask >> renderer->Object().Layer() & 1);
    });
    return found;
}

void MeshCombiner::Combine() {
    Reset();
    const float size = std::max(cellSize, 0.01f);
    const std::vector<MeshRenderer*> found = Search();
    std::map<std::array<int32_t, 3>, std::vector<MeshRenderer*>> cells;
    for (MeshRenderer* renderer : found) {
        const Bounds bounds = renderer->WorldBounds();
        const bool isFirst = renderer == found.front();
        if (isFirst) mBounds = bounds;
        mBounds.Encapsulate(bounds);
        const Vector3 boundsSize = bounds.Size();
        const bool isTooLarge = std::max({boundsSize.x, boundsSize.y, boundsSize.z}) > size * maxBoundsFactor;
        if (isTooLarge || !CanBeMerged(*renderer)) continue;

        // Merge the renderers whose centres are in the same cell of a grid.
        const Vector3 gridPosition = (bounds.center - cellOffset) / size;
        cells[{ToInt(std::floor(gridPosition.x)), ToInt(std::floor(gridPosition.y)), ToInt(std::floor(gridPosition.z))}]
            .push_back(renderer);
    }
    for (const auto& [coordinates, originals] : cells) MakeCell(originals);
    mDone = true;
    onCombined();
}

/// Merges the meshes of these renderers, and shows the result instead of them.
void MeshCombiner::MakeCell(const std::vector<MeshRenderer*>& originals) {
    SceneObject& object = SceneObject::Create(Format("Cell {0}", mCells.size()), &GetTransform());
    auto& cell = object.AddComponent<CombinedCell>();
    mCells.emplace_back(&cell);
    cell.mOriginals = {originals.begin(), originals.end()};
    cell.mBounds = originals.front()->WorldBounds();
    for (const MeshRenderer* original : originals) {
        cell.mBounds.Encapsulate(original->WorldBounds());
        mCellOf[original->InstanceId()] = &cell;
    }
    for (const MergedPart& part : PartsOf(originals, GetTransform().WorldToLocalMatrix())) {
        MeshData mesh = Mesh::Combine(part.instances, {.usedVerticesOnly = true});
        // Despite its name, `stripVertices` keeps all vertices. It only removes some of their data.
        if (stripVertices) {
            mesh.tangents = std::vector<Vector4>();
            for (size_t set = 1; set < mesh.uv.size(); ++set) mesh.uv[set] = std::vector<Vector2>();
        }
        AddRenderer(object, part, std::move(mesh));
    }
    cell.ShowOriginals(false);
}

void MeshCombiner::Reset() {
    const std::vector<Ref<CombinedCell>> cells = std::exchange(mCells, {});
    for (const Ref<CombinedCell>& cell : cells) {
        if (!cell) continue;
        cell->SetCombined(false);
        cell->Object().DestroyImmediate();
    }
    mCellOf.clear();
    mBounds = {};
    mDone = false;
    // After the next `Combine`, the merged meshes are shown.
    mShowsOriginals = false;
}

CombinedCell* MeshCombiner::CellOf(const Renderer& original) const {
    const auto found = mCellOf.find(original.InstanceId());
    return found == mCellOf.end() ? nullptr : found->second.Get();
}

void MeshCombiner::SetShowsOriginals(bool originals) {
    mShowsOriginals = originals;
    for (const Ref<CombinedCell>& cell : mCells) {
        if (cell) cell->SetCombined(!originals);
    }
}

void MeshCombiner::RestoreCells() {
    if (!mShowsOriginals) SetShowsOriginals(false);
}

void MeshCombiner::Start() {
    if (combineOnStart && !mDone) Combine();
}

void MeshCombiner::OnDestroy() {
    Reset();
}

REGISTER_COMPONENT(MeshCombiner)

}  // namespace Quillory
