/*
 * Collects the splats to be painted or cleared, and the renderers that can receive them. For each
 * splat, a marker transform of the `SplatManager` is placed on the surface, and its world-to-local
 * matrix goes into a command together with the brush's tile. Paint commands also carry the channel
 * mask. The overloads that take a channel and a tile build a brush and forward to the others.
 */
#include "render/paint/SplatDataPool.h"

#include "engine/base/Runtime.h"
#include "render/paint/SplatManager.h"
#include "render/paint/SplatObject.h"

namespace Quillory {

namespace {

Brush defaultBrush(int32_t channel, int32_t tile) {
    return {.splatsX = 4, .splatsY = 4, .splatIndex = tile, .splatChannel = channel};
}

// Null also while splats are disabled, so commands given then are dropped and not kept for later.
const SplatManager* PaintingManager() {
    const SplatManager* manager = SplatManager::Instance();
    return manager && manager->EnableSplat() ? manager : nullptr;
}

}  // namespace

SplatDataPool& SplatDataPool::Instance() {
    return Runtime::State<SplatDataPool>();
}

void SplatDataPool::DestroySingleton() {
    if (Runtime::Has<SplatDataPool>()) Instance().UnInit();
}

void SplatDataPool::AddRenderer(Renderer& renderer, SplatObject& object) {
    // Only the object is compared, so a second renderer for a known object is ignored. Both lists
    // grow together, which keeps the entries of a pair at the same index.
    if (std::ranges::any_of(SplatObjWrapper, [&](const Ref<SplatObject>& known) { return known == &object; })) return;
    SplatGOs.emplace_back(&renderer);
    SplatObjWrapper.emplace_back(&object);
}

void SplatDataPool::AddCommand(const Vector3& position, const Vector3& normal, Brush& brush, const Vector3& scale,
                               float rotate) {
    const SplatManager* manager = PaintingManager();
    if (!manager) return;
    // All paint commands share this marker, so its matrix must be read after it is placed here and
    // before the next command moves it.
    _setSplatObjectTransform(*manager->SplatDecalTF, position, normal, brush, rotate, scale);
    SplatCommands.push_back({manager->SplatDecalTF->WorldToLocalMatrix(), brush.getTile(), brush.getMask()});
}

void SplatDataPool::AddClearCommand(const Vector3& position, const Vector3& normal, Brush& brush, const Vector3& scale,
                                    float rotation) {
    const SplatManager* manager = PaintingManager();
    if (!manager) return;
    _setSplatObjectTransform(*manager->SplatDecalTF_Clear, position, normal, brush, rotation, scale);
    ClearCommands.push_back({manager->SplatDecalTF_Clear->WorldToLocalMatrix(), brush.getTile()});
}

void SplatDataPool::AddCommand(const Vector3& position, const Vector3& normal, int32_t channel, int32_t tile,
                               const Vector3& scale, float rotate) {
    // A named local, because the overload needs a brush it can modify: `getTile` may reset its
    // index.
    Brush brush = defaultBrush(channel, tile);
    AddCommand(position, normal, brush, scale, rotate);
}

void SplatDataPool::AddClearCommand(const Vector3& position, const Vector3& normal, int32_t channel, int32_t tile,
                                    const Vector3& scale, float rotation) {
    Brush brush = defaultBrush(channel, tile);
    AddClearCommand(position, normal, brush, scale, rotation);
}

void SplatDataPool::_setSplatObjectTransform(Transform& marker, const Vector3& position, const Vector3& normal,
                                             const Brush& brush, float rotate, const Vector3& scale) {
    // On level ground the normal is parallel to up, so the cross product is zero and gives no
    // direction; the default rotation is used instead. For a wall with the normal (1, 0, 0),
    // `along` is (0, 0, 1).
    const Vector3 along = Cross(normal, Vector3::Up());
    const Quaternion laid = along.Length() > 0.001f ? Quaternion::LookRotation(along, normal) : Quaternion();
    // The turn is multiplied from the left, so it is about the normal in world space, after the
    // marker has been laid on the surface. A `splatRotation` of 30 and a `rotate` of 15 turn it by
    // 45 degrees.
    marker.SetPositionAndRotation(position, Quaternion::AngleAxis(brush.splatRotation + rotate, normal) * laid);
    // The brush's own `splatScale` isn't applied here; the size comes from `scale` alone.
    marker.SetLocalScale(scale);
}

}  // namespace Quillory
