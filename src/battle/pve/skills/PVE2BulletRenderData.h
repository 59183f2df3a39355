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
    /// Metres a second.
    float bulletSpeed = 0;
    BulletState state = BulletState::Flying;
    /// The end of the present leg, which it never passes.
    Vector3 targetPos;
    /// The direction of the next leg; of an orbit, its centre at the last step.
    Vector3 nextFwd;
    /// Of an orbit: from its centre to the bullet at the last step.
    Vector3 lastRadial;
    /// Seconds flown.
    float lifeTime = 0;
    PVEBulletType bulletType = PVEBulletType::Normal;
    /// The radius of its circle around the player, or the length of its hop.
    float maxDis = 0;
    uint64_t ownIdex = 0;
    /// It explodes at the end of its leg.
    bool isTargetExplore = false;

    Vector3 Position() const;
    Vector3 Velocity() const;
    bool IsNearTarget(float within) const;
    /// The same, seen from above.
    bool IsOverTarget(float within) const;
    /// It flies that way, and looks that way.
    void Head(const Vector3& direction) const;
    void Follow(const BulletLeg& leg);
    /// It may hurt the same monsters again.
    void ResetDamageRecord() const;
    /// How far it gets over the ground from this velocity until it has come so much lower than it is.
    float HopLength(float drop) const;
};

/// That of its side; none for a particle.
BulletTag* SideTagOf(const GameEntity& bullet);

}  // namespace Quillory
