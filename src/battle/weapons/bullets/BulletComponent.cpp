#include "battle/weapons/bullets/BulletComponent.h"

#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

void BulletComponent::Reset() {
    // Keep the memory of the strings and of the list, so that firing the bullet again doesn't allocate any.
    std::string explosionBuffer = std::move(explosionEffect), hitBuffer = std::move(hitEffect),
                hitHeadBuffer = std::move(hitHeadEffect);
    std::vector<int32_t> indexBuffer = std::move(doDamageEntitiesIndex);
    explosionBuffer.clear();
    hitBuffer.clear();
    hitHeadBuffer.clear();
    indexBuffer.clear();

    ResetComponent(*this);

    explosionEffect = std::move(explosionBuffer);
    hitEffect = std::move(hitBuffer);
    hitHeadEffect = std::move(hitHeadBuffer);
    doDamageEntitiesIndex = std::move(indexBuffer);
}

/// Applies the local player's upgrades to one of the player's bullets.
static void ApplyUpgrades(BulletComponent& bullet, const ActorDataComponent& player) {
    const auto factor = [&](int32_t property) {
        return player.HasNowProperty(property) ? player.GetNowFloat(property) : 1;
    };
    bullet.speed *= factor(PbProtocol::PROPERTY_DATA_TYPE_PVE_Bullet_Speed);
    bullet.radius *= factor(PbProtocol::PROPERTY_DATA_TYPE_PVE_ADD_BUFF_RANGE);
    bullet.length *= factor(PbProtocol::PROPERTY_DATA_TYPE_PVE_ADD_BUFF_RANGE);
}

void BulletComponent::SetInfoData(const GameEntity* shooter, const PbProtocol::BulletInfosData& info) {
    TableID = info.tblId;
    bulletType = info.bullet_type;
    speed = bulletType == PbProtocol::EBulletType_TRACK ? info.track_speed : info.bullet_speed;
    radius = info.bullet_radius;
    length = info.bullet_length;
    bulletGravity = info.bullet_gravity;
    existTime = info.bullet_exist_time;
    damageFreq = info.damage_frequence;
    innerRadius = info.damage_inner_radius;
    normalRadius = info.damage_normal_radius;
    outDamageRatio = info.damage_ratio;
    actionID = info.hit_action_id;
    explosionSound = info.explosion_sound;
    explosionEffect = info.explosion_effect;
    hitHeadSound = info.shoot_sound_head;
    hitBodySound = info.shoot_sound_body;
    hitEffect = info.hit_effect;
    hitHeadEffect = info.hit_head_effect;
    hitEffectLiftTime = info.hit_effect_lift_time;
    hitEffectMaxCount = info.hit_effect_max_count;

    const auto* player = shooter && shooter->isLocalPlayer() ? shooter->actorDataComponent() : nullptr;
    if (player) ApplyUpgrades(*this, *player);
}

void BulletComponent::SetTransform(const Transform* root, const std::string& bulletPath) {
    active = true;
    effect = root ? root->Object().GetComponent<EffectCtrl>() : nullptr;
    if (!effect) return;
    // The effect must not end on its own, because the bullet decides how long it flies. Instead, the lifetime of the
    // effect determines how long it remains after the flight.
    timeMark = effect->lifetime;
    effect->lifetime = 0;

    // Restart the effect. `Init` would do nothing if it were still running.
    effect->Pause();
    effect->Init(bulletPath, /*bAddUpdate=*/true);
    effect->EmittingTrail();
}

REGISTER_ENTITY_COMPONENT(BulletComponent)

}  // namespace Quillory
