#pragma once

#include <vector>

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// A grenade that was thrown; a `ParabolaComponent` flies it. Who throws it sets the first group of fields.
class GrenadeComponent final : public IComponent {
public:
    EntityRef owner;
    /// Until it goes off.
    bool active = false;
    /// The fuse in seconds, which runs once it has landed.
    float delayBoomTime = 0;
    /// It sticks to a player whom it hits, and waits for its fuse.
    bool bOnlyTime2Boom = false;
    /// What starts where it goes off: an action of the owner, then one of the scene.
    std::vector<int32_t> boomActionIDs;
    int32_t boomActionID = 0;
    int32_t buffLevel = 0;
    int32_t serialNum = 0;
    /// Stays there for so many seconds; empty for none.
    std::string boomEffect;
    float boomEffectExitTime = 0;
    /// Seconds for which the entity stays afterwards.
    float timeMark = 0;

    /// Of its row.
    float radius = 0, innerRadius = 0, normalRadius = 0, damageRatio = 0;
    float existTime = 0;
    int32_t explosionSound = 0;
    std::string explosionEffect;
    bool isReloadTriger = false;

    /// It has landed, and it has hit an enemy.
    bool firstCrash = false, playerCrash = false;
    /// Held by its owner's reload, and let go by it.
    bool isReloading = false, bNeedTriger = false;
    EntityRef stickTarget;
    /// Zero ahead of its first step, and of its landing on a surface.
    Vector3 lastPosition, hitPos, hitNormal;

    void SetInfoData(const PbProtocol::BulletInfosData& info);
    void SetTransform() { active = true; }
};

}  // namespace Quillory
