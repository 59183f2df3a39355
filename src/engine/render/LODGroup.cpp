#include "engine/render/LODGroup.h"

#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/EnabledList.h"

namespace Quillory {

void LODGroup::OnEnable() {
    EnabledList<LODGroup>::Add(*this);
}

void LODGroup::OnDisable() {
    EnabledList<LODGroup>::Remove(*this);
}

void LODGroup::SetLODs(std::vector<LOD> newLevels) {
    levels = std::move(newLevels);
    RecalculateBounds();
}

void LODGroup::RecalculateBounds() {
    std::optional<Bounds> all;
    for (const LOD& level : levels) {
        for (const Ref<Renderer>& renderer : level.renderers) {
            if (!renderer) continue;
            if (all) all->Encapsulate(renderer->WorldBounds());
            else all = renderer->WorldBounds();
        }
    }
    if (!all) return;
    const Vector3 world = all->Size(), scale = Abs(GetTransform().LossyScale());
    const float largest = std::max({scale.x, scale.y, scale.z});
    center = GetTransform().InverseTransformPoint(all->center);
    size = largest > 0 ? std::max({world.x, world.y, world.z}) / largest : 0;
}

size_t LODGroup::LevelFor(const Camera& camera) {
    if (forcedLevel >= 0) return std::min<size_t>(forcedLevel, levels.size());
    if (size == 0) RecalculateBounds();
    const Vector3 scale = Abs(GetTransform().LossyScale());
    const float tall = size * std::max({scale.x, scale.y, scale.z});
    const float seen =
        camera.HeightAt(Distance(camera.GetTransform().Position(), GetTransform().TransformPoint(center)));
    return std::ranges::find_if(levels, [&](const LOD& level) { return tall >= level.height * seen; }) - levels.begin();
}

void LODGroup::HideOtherLevels(const Camera& camera, uint64_t culling) {
    const size_t shown = LevelFor(camera);
    if (camera.Sees(Object().Layer())) mLevel = shown;
    const auto mark = [](const LOD& level, uint64_t hiddenIn) {
        for (const Ref<Renderer>& renderer : level.renderers) {
            if (Renderer* one = renderer.Get()) one->mHiddenIn = hiddenIn;
        }
    };
    // A renderer may stand in several levels.
    for (const LOD& level : levels) mark(level, culling);
    if (shown < levels.size()) mark(levels[shown], 0);
}

REGISTER_COMPONENT(LODGroup)
REGISTER_COMPONENT(OcclusionPortal)

}  // namespace Quillory
