#include "engine/render/LODGroup.h"

#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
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
    const float groupHeight = Quality::Current().DetailBias() * size * std::max({scale.x, scale.y, scale.z});
    const float visibleHeight =
        camera.HeightAt(Distance(camera.GetTransform().Position(), GetTransform().TransformPoint(center)));
    return std::ranges::find_if(levels, [&](const LOD& level) { return groupHeight >= level.height * visibleHeight; }) -
           levels.begin();
}

void LODGroup::HideOtherLevels(const Camera& camera, uint64_t culling) {
    const auto sees = [&](const Ref<Renderer>& one) { return one && camera.Sees(one->Object().Layer()); };
    const auto seesSome = [&](const LOD& level) { return std::ranges::any_of(level.renderers, sees); };
    const bool seesGroup = camera.Sees(Object().Layer());
    if (!seesGroup && std::ranges::none_of(levels, seesSome)) return;
    const size_t shownLevel = LevelFor(camera);
    if (seesGroup) mLevel = shownLevel;
    const auto mark = [](const LOD& level, uint64_t hiddenIn) {
        for (const Ref<Renderer>& renderer : level.renderers) {
            if (Renderer* one = renderer.Get()) one->mHiddenInCulling = hiddenIn;
        }
    };
    // Hide all levels before showing one, because a renderer may belong to several.
    for (const LOD& level : levels) mark(level, culling);
    if (shownLevel < levels.size()) mark(levels[shownLevel], 0);
}

void OcclusionPortal::OnEnable() {
    EnabledList<OcclusionPortal>::Add(*this);
}

void OcclusionPortal::OnDisable() {
    EnabledList<OcclusionPortal>::Remove(*this);
}

bool OcclusionPortal::Hides(const Bounds& bounds, const Vector3& eye) const {
    if (open) return false;
    const Vector3 from = GetTransform().InverseTransformPoint(eye) - box.center, half = box.Size() / 2;
    // The space hidden behind a box is convex, so it is enough to check the corners of the bounds. The line to each
    // corner must enter the box and leave it again.
    for (int corner = 0; corner < 8; ++corner) {
        const Vector3 sides{corner & 1 ? 0.5f : -0.5f, corner & 2 ? 0.5f : -0.5f, corner & 4 ? 0.5f : -0.5f};
        const Vector3 toCorner =
            GetTransform().InverseTransformPoint(bounds.center + Scale(bounds.Size(), sides)) - box.center - from;
        float in = 0, out = 1;
        for (const auto axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
            const float a = (-(half.*axis) - from.*axis) / (toCorner.*axis),
                        b = (half.*axis - from.*axis) / (toCorner.*axis);
            in = std::max(in, std::min(a, b));
            out = std::min(out, std::max(a, b));
        }
        if (!(in > 0 && in <= out && out < 0.999f)) return false;
    }
    return true;
}

REGISTER_COMPONENT(LODGroup)
REGISTER_COMPONENT(OcclusionPortal)

}  // namespace Quillory
