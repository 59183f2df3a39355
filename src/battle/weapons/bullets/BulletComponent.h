#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Quaternion.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class EffectCtrl;
class Transform;

/// Stages of a tracking bullet: it follows its target at constant height, then dives.
enum class TrackStage { Fly = 0, Fall = 1 };

/// A bullet, in flight or in its pool. The code that fires it fills in the data.
class BulletComponent final : public IComponent {
public:
    EntityRef owner;
    /// The entity that the bullet is aimed at, if any.
    EntityRef dest;
    Ref<EffectCtrl> effect;
    /// The bullet's table row, and the ID of that row.
    const PbProtocol::BulletInfosData* bulletInfo = nullptr;
    int32_t TableID = 0;

    /// `active`: the bullet is flying. `CreatMark`: it was just fired, and doesn't move until the next frame.
    bool active = false;
    bool CreatMark = false;
    bool isSkill = false;

    int32_t bulletType = 0;
    int32_t actionID = 0;
    int32_t damageType = 0;
    /// The body part that the bullet hits, a `PbProtocol::EActorPartType`.
    int32_t damagePart = 0;
    int32_t serialNum = 0;
    float powerRatio = 0;

    // Distances are in metres, times in seconds, and speeds in metres per second.
    float speed = 0;
    float radius = 0;
    float length = 0;
    float bulletGravity = 0;
    float distance = 0;
    float existTime = 0;
    float elapseTime = 0;
    float damageFreq = 0;
    float innerRadius = 0;
    float normalRadius = 0;
    float outDamageRatio = 0;
    /// Seconds for which the bullet remains after its flight, so that its trail can fade.
    float timeMark = 0;
    Vector3 startPosition;
    Vector3 endPosition;

    int32_t explosionSound = 0;
    int32_t hitHeadSound = 0;
    int32_t hitBodySound = 0;
    std::string explosionEffect;
    std::string hitEffect;
    std::string hitHeadEffect;
    float hitEffectLiftTime = 0;
    int32_t hitEffectMaxCount = 2;

    TrackStage trackStage = TrackStage::Fly;
    /// State of a bowling ball: 0 in the air, 2 once it has landed.
    int32_t groundCnt = 0;
    /// Position and rotation of a bowling ball's visible model.
    Vector3 modelPosition;
    Quaternion modelRotation;
    /// Skill to which the bullet's damage is attributed in the monster mode; 0 if there is none.
    int32_t nPVELocalBulletSkillId = 0;
    /// Game time at which the current damage interval started.
    double damageOverTime = 0;
    /// Indices of the actors that the bullet has already hurt.
    std::vector<int32_t> doDamageEntitiesIndex;

    /// Resets the bullet for its next flight. Strings and lists keep their memory.
    void Reset();
    /// Copies the values from `info`, the bullet's table row. For the local player's bullets, applies upgrades to the
    /// speed and size.
    void SetInfoData(const GameEntity* shooter, const PbProtocol::BulletInfosData& info);
    /// Activates the bullet, and starts the effect on its model.
    void SetTransform(const Transform* root, const std::string& bulletPath);
};

}  // namespace Quillory
