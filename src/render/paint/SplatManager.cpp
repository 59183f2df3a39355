/*
 * Keeps the gameplay side of ink, a grid of cell states, and the debugging tools that paint
 * through the mouse cursor. Gameplay calls go straight to the manager's own copy of the grid. The
 * cursor tools cast a ray onto the ground, and the hit either changes grid cells or becomes a
 * splat in the shared `SplatDataPool`. Queued splats wait there until one of the manager's paint
 * functions draws them. `Awake` has to run first, because it registers the instance and creates
 * the grid.
 */
#include "render/paint/SplatManager.h"

#include "engine/base/Runtime.h"
#include "engine/input/Mouse.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/DebugDraw.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Layers.h"
#include "engine/scenery/MeshCombiner.h"
#include "protocol/messages/Enums.h"
#include "render/paint/SplatDataPool.h"

namespace Quillory {

namespace {

struct InkState {
    Ref<SplatManager> instance;
    bool forceDisable = false;
};

QueryFilter groundLayerMask() {
    return {1u << Layers::NameToLayer("Ground")};
}

// Without a main camera there is no ray, and the callers then do nothing.
std::optional<Ray> CursorRay() {
    const Camera* camera = Camera::Main();
    return camera ? std::optional(camera->ScreenPointToRay(Mouse::Position())) : std::nullopt;
}

}  // namespace

const FieldList& SplatManager::Fields() {
    struct Stored {
        FIELDS(SplatManager, logicGridMap, logicBrushSize, SplatChannel1, SplatChannel2, splatTexture, SplatPerFrame,
               MCS_SceneMain, SceneBG)
    };
    return Stored::Fields();
}

SplatManager* SplatManager::Instance() {
    return Runtime::State<InkState>().instance.Get();
}

void SplatManager::DestroySingleton() {
    if (SplatManager* manager = Instance()) SceneObject::DestroyImmediate(*manager);
}

bool& SplatManager::ForceDisable() {
    return Runtime::State<InkState>().forceDisable;
}

// Copies the asset's grid into `mGrid`, so painting never changes the asset itself. A manager that
// awakes later replaces the earlier one as the instance.
void SplatManager::Awake() {
    Runtime::State<InkState>().instance = this;
    if (logicGridMap) mGrid.emplace(*logicGridMap).LayFloors();
}

void SplatManager::OnDestroy() {
    if (rtCamera) rtCamera->Object().Destroy();
    // If another manager has already become the instance, the pool stays, because that manager
    // uses it too.
    if (!Instance() || Instance() == this) SplatDataPool::DestroySingleton();
}

PbProtocol::EInkCellState SplatManager::QueryInkCellStatus(const Vector3& position) {
    return mGrid ? mGrid->QueryCellStatus(position) : PbProtocol::No_Ink;
}

void SplatManager::PaintLogicPos(const Vector3& position, int32_t halfSize, PbProtocol::EInkCellState state) {
    if (!mGrid || mGrid->sceneCellMap.empty()) return;
    const auto [cx, cz] = mGrid->GetGridPos(position);
    // Clamp the square to the grid.
    const int64_t reach = int64_t(halfSize) - 1;
    // For example, a `halfSize` of 3 around cell (10, 10) gives a `reach` of 2 and cells 8 to 12
    // on both axes: 25 cells, less 4 corners, makes 21. The sums are 64 bits wide, so that even
    // INT32_MIN and INT32_MAX can't overflow. With 0 or less, the first cell lies beyond the last
    // and the loops don't run.
    const int64_t firstX = std::max<int64_t>(cx - reach, 0), firstZ = std::max<int64_t>(cz - reach, 0);
    const int64_t lastX = std::min<int64_t>(cx + reach, mGrid->SceneXZBound.x - 1),
                  lastZ = std::min<int64_t>(cz + reach, mGrid->SceneXZBound.z - 1);
    for (int64_t z = firstZ; z <= lastZ; ++z) {
        for (int64_t x = firstX; x <= lastX; ++x) {
            // If `halfSize` is 1, the only cell counts as a corner, so nothing is painted. This is intended.
            const bool isCorner = std::abs(x - cx) >= reach && std::abs(z - cz) >= reach;
            // Corners are measured from the centre, not from the clamped edges, so a square cut
            // off by the grid's border keeps its cells there.
            if (!isCorner) mGrid->Paint(x, z, position.y, state);
        }
    }
}

void SplatManager::PaintLogicPosByBrush(const Vector3& position, const Brush& brush) {
    // Any other channel removes ink.
    PbProtocol::EInkCellState state = PbProtocol::No_Ink;
    if (brush.splatChannel == 0) state = PbProtocol::Ink_Channel_1;
    if (brush.splatChannel == 1) state = PbProtocol::Ink_Channel_2;
    // The size comes from the manager, not from the brush.
    PaintLogicPos(position, logicBrushSize, state);
}

void SplatManager::UpdateSplatMat() {
    if (!MCS_SceneMain) return;
    for (const MeshRenderer* renderer : MCS_SceneMain->Object().GetComponentsInChildren<MeshRenderer>()) {
        // The material is shared, so the change affects every renderer that uses it.
        Material* material = renderer->SharedMaterial();
        if (!material || material->ShaderName().find("Quillory/URP/LitV2") == std::string::npos) continue;
        material->SetFloat("_UsePaint", EnableSplat() ? 1 : 0);
        material->SetKeyword("_USEPAINT_ON", EnableSplat());
    }
}

void SplatManager::PaintLogicCellCursor(Brush& brush) {
    const auto ray = CursorRay();
    RaycastHit hit;
    if (!ray || !Physics::Raycast(ray->origin, ray->direction, 100, groundLayerMask(), &hit)) return;
    PaintLogicPosByBrush(hit.point, brush);
    // Casts the same ray again, this time to queue a splat for the texture.
    PaintRaycast(*ray, brush);
}

void SplatManager::PaintCursor(Brush& brush) {
    if (const auto ray = CursorRay()) PaintRaycast(*ray, brush);
}

void SplatManager::PaintRaycast(const Ray& ray, Brush& brush) {
    RaycastHit hit;
    if (Physics::Raycast(ray.origin, ray.direction, 1000, groundLayerMask(), &hit))
        SplatDataPool::Instance().AddCommand(hit.point, hit.normal, brush, Vector3::One(), 0);
}

void SplatManager::SampleNavMeshCursor() {
    const auto ray = CursorRay();
    if (!ray) return;
    std::vector<RaycastHit> hits(mHitBufferSize);
    constexpr float kMaxDistance = 100;
    // Keeps only the hits that were found. A size that still equals `mHitBufferSize` then means
    // that the buffer was full.
    hits.resize(Physics::RaycastNonAlloc(ray->origin, ray->direction, hits, kMaxDistance, groundLayerMask()));

    // How far the nearest point of the navigation mesh may be away, in metres.
    constexpr float kTolerance = 0.5f;
    const Color green{0, 1, 0, 1}, red{1, 0, 0, 1};
    for (const RaycastHit& hit : hits) {
        const bool isWalkable = bool(Navigation::SamplePosition(hit.point, kTolerance));
        DebugDraw::Ray(hit.point, Vector3::Up(), isWalkable ? green : red);
    }
    // There may have been more hits than fit into the buffer. Use a larger one next time.
    if (hits.size() == mHitBufferSize) mHitBufferSize *= 2;
}

REGISTER_COMPONENT(SplatManager)

}  // namespace Quillory
