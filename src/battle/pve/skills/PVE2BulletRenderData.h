#pragma once

#include "battle/pve/skills/BulletJobData.h"
#include "ecs/world/GameEntity.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

struct BulletLeg;
struct BulletTag;

/// One bullet of a skill. Its helpers need its entity.
struct PVE2BulletRenderData {
    EntityRef entity;
    const PbProtocol::BulletInfosData* configData = nullptr;
    /// The speed in metres a second.
    float bulletSpeed = 0;
    BulletState state = BulletState::Flying;
    /// The end of the present leg, which it never passes.
    Vector3 targetPos;
    /// The direction of the next leg; of an orbit, its centre at the last step.
    Vector3 nextFwd;
    /// The way from an orbit's centre to the bullet at the last step.
    Vector3 lastRadial;
    /// How many seconds the bullet has flown.
    float lifeTime = 0;
    PVEBulletType bulletType = PVEBulletType::Normal;
    /// The radius of the bullet's circle around the player, or the length of its hop.
    float maxDis = 0;
    uint64_t ownIdex = 0;
    /// Whether the bullet explodes at the end of its leg.
    bool isTargetExplore = false;

    Vector3 Position() const;
    Vector3 Velocity() const;
    bool IsNearTarget(float within) const;
    /// Whether the bullet is near its target, seen from above.
    bool IsOverTarget(float within) const;
    /// Lets the bullet fly and look that way.
    void Head(const Vector3& direction) const;
    void Follow(const BulletLeg& leg);
    /// Lets the bullet hurt the same monsters again.
    void ResetDamageRecord() const;
    /// How far the bullet gets over the ground from this velocity until it has come `drop` metres lower than it is.
    float HopLength(float drop) const;
};

/// The tag of the bullet's side; none for a particle.
BulletTag* SideTagOf(const GameEntity& bullet);

}  // namespace Quillory
