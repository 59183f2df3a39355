/*
 * Copies a bullet's table values into the component, and leaves the owner, the fuse, `active` and
 * the collision state untouched, so these must be set separately.
 */
#include "battle/weapons/grenades/GrenadeComponent.h"

#include "protocol/messages/TablesAToF.h"

namespace Quillory {

void GrenadeComponent::SetInfoData(const PbProtocol::BulletInfosData& info) {
    radius = info.bullet_radius;
    innerRadius = info.damage_inner_radius;
    normalRadius = info.damage_normal_radius;
    damageRatio = info.damage_ratio;
    existTime = info.bullet_exist_time;
    explosionSound = info.explosion_sound;
    explosionEffect = info.explosion_effect;
    isReloadTriger = info.reload_trigger;
}

REGISTER_ENTITY_COMPONENT(GrenadeComponent)

}  // namespace Quillory
