/*
 * Answers questions about the flight of a single bullet and steers it. Position and direction come
 * from the components of its entity, while the target and the speed are fields of the bullet
 * itself. `entity` must not be null in these methods, which `PVE2BulletContainer::Find` ensures
 * for its callers.
 */
#include "battle/pve/skills/PVE2BulletRenderData.h"

#include <cmath>

#include "battle/ActorHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/pve/skills/BulletKindComponents.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "battle/weapons/bullets/BulletTags.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

Vector3 PVE2BulletRenderData::Position() const {
    return PositionOf(*entity);
}

// The velocity of a bullet's entity doesn't contain the speed, which is stored in `bulletSpeed`.
Vector3 PVE2BulletRenderData::Direction() const {
    return entity->velocityComponent()->Velocity();
}

bool PVE2BulletRenderData::IsNearTarget(float within) const {
    return Distance(Position(), targetPos) <= within;
}

bool PVE2BulletRenderData::IsOverTarget(float within) const {
    return PVE2GamePlayUtils::Horizontal(Position() - targetPos).Length() <= within;
}

void PVE2BulletRenderData::Head(const Vector3& direction) const {
    entity->velocityComponent()->SetBase_velocity(direction);
    entity->transformComponent()->SetForward(direction);
    entity->renderTransformComponent()->SetForward(direction);
}

void PVE2BulletRenderData::Follow(const BulletLeg& leg) {
    targetPos = leg.targetPos;
    nextFwd = leg.nextFwd;
}

void PVE2BulletRenderData::ResetDamageRecord() const {
    if (auto* record = entity->bulletDamagedRecordComponent()) record->ResetDamageRecord();
}

float PVE2BulletRenderData::HopLength(float drop) const {
    const BulletBounceComponent& flight = *entity->bulletBounceComponent();
    // Without gravity, the bullet would never come down. The comparison also rejects NaN.
    if (!(flight.gravity > 0)) return 0;
    const float riseTime = flight.curSpeed.y / flight.gravity;
    // With a vertical speed of 10, gravity 10, a drop of 2.5 and a radius of 0.3, the bullet rises
    // for 1 s and then falls 5 + 2.5 - 0.3 = 7.2 in 1.2 s. At a horizontal speed of 5, the hop is
    // 11 long. For a downward throw, `riseTime` is negative and shortens the flight.
    const float height = flight.curSpeed.y * riseTime / 2 + drop - configData->bullet_radius;
    const float fallTime = std::sqrt(2 * std::max(height, 0.0f) / flight.gravity);
    return std::max(PVE2GamePlayUtils::Horizontal(flight.curSpeed).Length() * (riseTime + fallTime), 0.0f);
}

BulletTag* SideTagOf(const GameEntity& bullet) {
    // Returns null if the bullet has neither tag.
    if (BulletTag* tag = bullet.tagRoleBulletComponent()) return tag;
    return bullet.tagMonsterBulletComponent();
}

}  // namespace Quillory
