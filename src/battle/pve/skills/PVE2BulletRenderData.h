#pragma once

#include "battle/pve/skills/BulletJobData.h"
#include "ecs/world/GameEntity.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

struct BulletLeg;
struct BulletTag;

/// One bullet of a skill. The functions must not be called after `entity` was destroyed.
struct PVE2BulletRenderData {
    EntityRef entity;
    const PbProtocol::BulletInfosData* configData = nullptr;
    /// In metres per second.
    float bulletSpeed = 0;
    BulletState state = BulletState::Flying;
    /// End of the current leg of the flight (see `BulletLeg`). The bullet never flies past this point.
    Vector3 targetPos;
    /// Direction in which the bullet continues from `targetPos`. For `PVEBulletType::Around`, the owner's position in
    /// the last step instead.
    Vector3 nextFwd;
    /// For `PVEBulletType::Around`: direction from the owner to the bullet in the last step.
    Vector3 lastRadial;
    /// Seconds since the start of the flight.
    float lifeTime = 0;
    PVEBulletType bulletType = PVEBulletType::Normal;
    /// Radius of the bullet's circle around its owner. For `PVEBulletType::Bounce`, the length of the current jump.
    float maxDis = 0;
    uint64_t ownIdex = 0;
    /// Whether the bullet explodes when it reaches `targetPos`.
    bool isTargetExplore = false;

    Vector3 Position() const;
    /// Returns the direction of the flight.
    Vector3 Direction() const;
    bool IsNearTarget(float within) const;
    /// Returns whether the horizontal distance to `targetPos` is at most `within` metres.
    bool IsOverTarget(float within) const;
    /// Makes the bullet fly in this direction and face it.
    void Head(const Vector3& direction) const;
    void Follow(const BulletLeg& leg);
    /// Allows the bullet to hurt the same actors again.
    void ResetDamageRecord() const;
    /// Returns the horizontal length of a jump at the current velocity. The jump ends `drop` metres below its start.
    float HopLength(float drop) const;
};

/// Returns the component that marks the bullet as fired by players or by monsters. Null for a bullet that represents a
/// particle.
BulletTag* SideTagOf(const GameEntity& bullet);

}  // namespace Quillory
