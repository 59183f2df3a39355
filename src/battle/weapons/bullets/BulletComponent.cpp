#include "battle/weapons/bullets/BulletComponent.h"

#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

void BulletComponent::Reset() {
    const auto buffers = [this] { return std::tie(explosionEffect, hitEffect, hitHeadEffect, doDamageEntitiesIndex); };
    auto kept = std::apply([](auto&... buffer) { return std::tuple(std::move(buffer)...); }, buffers());
    ResetComponent(*this);
    buffers() = std::move(kept);
    std::apply([](auto&... buffer) { (buffer.clear(), ...); }, buffers());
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

    const auto* actor = shooter && shooter->isLocalPlayer() ? shooter->actorDataComponent() : nullptr;
    if (!actor) return;
    const auto factor = [actor](int32_t property) {
        return actor->HasNowProperty(property) ? actor->GetNowFloat(property) : 1;
    };
    speed *= factor(PbProtocol::PROPERTY_DATA_TYPE_PVE_Bullet_Speed);
    radius *= factor(PbProtocol::PROPERTY_DATA_TYPE_PVE_ADD_BUFF_RANGE);
    length *= factor(PbProtocol::PROPERTY_DATA_TYPE_PVE_ADD_BUFF_RANGE);
}

void BulletComponent::SetTransform(const Transform* root, const std::string& bulletPath) {
    active = true;
    effect = root ? root->Object().GetComponent<EffectCtrl>() : nullptr;
    if (!effect) return;
    // The effect must end with the bullet, not when its own lifetime is over.
    timeMark = std::exchange(effect->lifetime, 0);
    effect->Pause();
    effect->Init(bulletPath, true);
    effect->EmittingTrail();
}

REGISTER_ENTITY_COMPONENT(BulletComponent)

}  // namespace Quillory
