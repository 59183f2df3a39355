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
    /// Whether the grenade is still to go off.
    bool active = false;
    /// The fuse in seconds, which runs once the grenade has landed.
    float delayBoomTime = 0;
    /// Whether the grenade sticks to a player whom it hits, and waits for its fuse.
    bool bOnlyTime2Boom = false;
    /// The actions that start where the grenade goes off: one of the owner, then one of the scene.
    std::vector<int32_t> boomActionIDs;
    int32_t boomActionID = 0;
    int32_t buffLevel = 0;
    int32_t serialNum = 0;
    /// The effect that stays where the grenade went off, for so many seconds; empty for none.
    std::string boomEffect;
    float boomEffectExitTime = 0;
    /// Seconds for which the entity stays after the grenade went off.
    float timeMark = 0;

    /// The values of the grenade's row; radii in metres.
    float radius = 0, innerRadius = 0, normalRadius = 0, damageRatio = 0;
    float existTime = 0;
    int32_t explosionSound = 0;
    std::string explosionEffect;
    bool isReloadTriger = false;

    /// Whether the grenade has landed, and whether it has hit an enemy.
    bool firstCrash = false, playerCrash = false;
    /// Whether the grenade is held by its owner's reload, and whether that has let it go.
    bool isReloading = false, bNeedTriger = false;
    EntityRef stickTarget;
    /// The last place, and the hit; zero ahead of the first step, and of the landing on a surface.
    Vector3 lastPosition, hitPos, hitNormal;

    void SetInfoData(const PbProtocol::BulletInfosData& info);
    void SetTransform() { active = true; }
};

}  // namespace Quillory
