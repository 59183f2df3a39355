/*
 * Keeps no state of its own: effects go to the shared `EffectLevelManager` and sounds to
 * `PlayNodeSound`, while the functions that take a bullet only choose paths and IDs from its table
 * row.
 */
#include "battle/pve/skills/SkillEffects.h"

#include "actions/nodes/base/NodeEffects.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

void SkillEffects::ShowEffect(const std::string& path, const Vector3& position) {
    auto* effects = EffectLevelManager::sharedInstance();
    const SceneObject* effect = effects ? effects->AddEffect(path, nullptr, position) : nullptr;
    // A missing manager, effect or `EffectCtrl` becomes null in this chain, so `Init` only runs if
    // all three exist.
    if (auto* control = effect ? effect->GetComponent<EffectCtrl>() : nullptr) control->Init(path, true);
}

void SkillEffects::PlaySound(int32_t clipId, const Vector3& position) {
    if (clipId > 0) PlayNodeSound(clipId, position, false);
}

void SkillEffects::PlayShootSound(const PbProtocol::BulletInfosData& bullet, const Vector3& position) {
    const auto clips = ValuesOf(bullet.shoot_sound);
    // The upper bound is excluded: 3 clips give an index from 0 to 2. An empty list has no valid
    // index.
    if (!clips.empty()) PlaySound(clips[Random::Range(0, static_cast<int32_t>(clips.size()))], position);
}

void SkillEffects::ShowExplosion(const PbProtocol::BulletInfosData& bullet, const Vector3& position) {
    PlaySound(bullet.explosion_sound, position);
    ShowEffect(bullet.explosion_effect, position);
}

}  // namespace Quillory
