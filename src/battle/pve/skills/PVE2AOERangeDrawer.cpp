/*
 * Builds, resizes and removes the scene object that draws the disc. `InitSolidRing` gives the
 * object a drawer, which holds the shape, and an operation, which lists the drawer, and keeps only
 * a reference to the operation. `UpdateRadius` reaches the drawer through that list. `UnInit`
 * destroys the object and clears the reference.
 */
#include "battle/pve/skills/PVE2AOERangeDrawer.h"

#include "battle/BattleWorld.h"
#include "battle/match/SceneComponent.h"
#include "engine/base/Debug.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "render/vectorgraph/VectorGraphDrawer.h"
#include "render/vectorgraph/VectorGraphOperation.h"

namespace Quillory {

// Overwrites `aoeRangeDrawer`. Call `UnInit` first if there is already a disc, or this class can
// no longer reach the old object.
void PVE2AOERangeDrawer::InitSolidRing(float radius, float yOffset, const Color& rangeColorStart,
                                       const Color& rangeColorEnd, Transform* owner) {
    SceneObject& object = SceneObject::Create("AOEVectorGraphNode");
    aoeRangeDrawer = &object.AddComponent<VectorGraphOperation>();
    auto& ring = object.AddComponent<VectorGraphDrawer>();
    aoeRangeDrawer->vectorGraphDrawers.emplace_back(&ring);
    ring.drawerType = DrawerType::Scene;
    ring.type = VectorGraphyType::SolidRing;
    // The gradient replaces `graphColor`.
    ring.graphColor = {1, 0, 0, 1};
    ring.bUseGradientFill = true;
    ring.cGradientStart = rangeColorStart;
    ring.cGradientEnd = rangeColorEnd;
    ring.selfEular = 90;
    ring.radius = radius;
    // The disc is tilted, so the offset has to be given along its z axis, which points down.
    ring.offset.z = -yOffset;
    ring.SetTarget(owner);

    auto* scene = GetSceneComponent<SceneComponent>();
    aoeRangeDrawer->Init(scene && scene->mainCamera() ? scene->mainCamera() : Camera::Main());
    aoeRangeDrawer->SetVectorGraphActive(true);
}

void PVE2AOERangeDrawer::UpdateRadius(float radius) {
    if (!aoeRangeDrawer) return;
    const auto& drawers = aoeRangeDrawer->vectorGraphDrawers;
    // `InitSolidRing` adds exactly one drawer. The warning also covers a list whose single entry
    // is null, and then reports a size of 1.
    if (drawers.size() == 1 && drawers.front()) drawers.front()->radius = radius;
    else Debug::LogWarning("VectorGraph Drawer is invalid {0}", drawers.size());
}

void PVE2AOERangeDrawer::UnInit() {
    if (!aoeRangeDrawer) return;
    aoeRangeDrawer->SetVectorGraphActive(false);
    aoeRangeDrawer->UnInit();
    // The reference is cleared first, so a second call returns early.
    std::exchange(aoeRangeDrawer, nullptr)->Object().DestroyImmediate();
}

}  // namespace Quillory
