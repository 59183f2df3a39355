#include "actions/nodes/base/NodeEffects.h"

#include "battle/effects/EffectCtrl.h"
#include "core/managers/Manager.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "render/audio/AudioManager.h"

namespace Quillory {

EffectHandle SpawnEffect(const std::string& path, const GameEntity& owner, const Vector3& position,
                         const EffectInk& ink) {
    auto* effects = EffectLevelManager::sharedInstance();
    if (!effects) return {};
    return {path, effects->AddEffect(path, &owner, position, {.autoDeallocate = false, .ink = ink})};
}

EffectHandle AttachEffect(const std::string& path, const GameEntity& owner, Transform& bone, const BonePose& pose,
                          const EffectInk& ink) {
    auto* effects = EffectLevelManager::sharedInstance();
    if (!effects) return {};
    return {path, effects->AddEffect(path, &owner, bone, pose.position, pose.scale, pose.rotation,
                                     {.autoDeallocate = false, .ink = ink})};
}

void RemoveAttachedEffect(const std::string& path, const Transform& bone) {
    auto* effects = EffectLevelManager::sharedInstance();
    const Transform* old = path.empty() ? nullptr : bone.Find(path);
    if (effects && old) effects->RemoveEffect(path, &old->Object());
}

void ScaleEffect(Transform& effect, const Vector3& scale) {
    effect.SetLocalScale(scale == Vector3() ? Vector3::One() : scale);
}

Quaternion SlopeOf(const RaycastHit& ground) {
    return ground.collider ? Quaternion::FromToRotation(Vector3::Up(), ground.normal) : Quaternion();
}

void ReleaseEffect(EffectHandle& effect) {
    if (EffectCtrl* ctrl = effect.Ctrl()) ctrl->UnInitLogicData();
    std::exchange(effect, {}).Remove();
}

uint32_t PlayNodeSound(int32_t clipId, const Vector3& position, bool byOtherPlayer, float maxDistance, bool loop) {
    constexpr float kMinDistance = 5;
    auto* audio = Manager::Get<AudioManager>();
    return audio ? audio->PlaySoundByClipID(clipId, position, loop, byOtherPlayer, maxDistance, kMinDistance) : 0;
}

uint32_t PlayNodeSound2D(int32_t clipId, bool single, bool loop) {
    auto* audio = Manager::Get<AudioManager>();
    return audio ? audio->Play2DVoiceByClipID(clipId, single, loop) : 0;
}

}  // namespace Quillory
