#pragma once

#include <vector>

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// A thrown grenade. A `ParabolaComponent` moves it. The code that throws a grenade sets the first group of fields.
class GrenadeComponent final : public IComponent {
public:
    EntityRef owner;
    /// True from the throw until the explosion.
    bool active = false;
    /// Seconds from the landing to the explosion.
    float delayBoomTime = 0;
    /// Whether the grenade sticks to a player that it hits, until the fuse runs out. Otherwise it explodes immediately.
    bool bOnlyTime2Boom = false;
    /// Actions that the explosion starts: the first one on the owner, the second one on the scene entity.
    std::vector<int32_t> boomActionIDs;
    int32_t boomActionID = 0;
    int32_t buffLevel = 0;
    int32_t serialNum = 0;
    /// An effect that stays after the explosion, and its duration in seconds. Empty if there is none.
    std::string boomEffect;
    float boomEffectExitTime = 0;
    /// Seconds from the explosion until the entity is removed.
    float timeMark = 0;

    /// Values from the grenade's table row. Radii are in metres.
    float radius = 0, innerRadius = 0, normalRadius = 0, damageRatio = 0;
    float existTime = 0;
    int32_t explosionSound = 0;
    std::string explosionEffect;
    /// Whether a reload by the owner makes the grenade explode.
    bool isReloadTriger = false;

    /// `firstCrash`: the grenade has landed. `playerCrash`: it has hit an enemy.
    bool firstCrash = false, playerCrash = false;
    /// `isReloading`: the grenade must wait until the owner's reload triggers it. `bNeedTriger`: the reload has
    /// triggered it.
    bool isReloading = false, bNeedTriger = false;
    EntityRef stickTarget;
    /// `lastPosition`: position in the last frame. `hitPos`: point at which the grenade has landed. `hitNormal`:
    /// surface normal at that point. All are zero until they are known.
    Vector3 lastPosition, hitPos, hitNormal;

    void SetInfoData(const PbProtocol::BulletInfosData& info);
    void SetTransform() { active = true; }
};

}  // namespace Quillory
