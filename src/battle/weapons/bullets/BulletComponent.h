#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Quaternion.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class EffectCtrl;
class Transform;

/// A tracking bullet follows its target at its own height, then dives.
enum class TrackStage { Fly = 0, Fall = 1 };

/// A shot on its way. Bullets are pooled; who fires one sets what it is for.
class BulletComponent final : public IComponent {
public:
    EntityRef owner;
    /// The entity that the bullet is aimed at, if any.
    EntityRef dest;
    Ref<EffectCtrl> effect;
    /// The bullet's row, which the tables own, and the row's id.
    const PbProtocol::BulletInfosData* bulletInfo = nullptr;
    int32_t TableID = 0;

    /// Whether the bullet flies; its system leaves out the first pass, and clears the mark.
    bool active = false;
    bool CreatMark = false;
    bool isSkill = false;

    int32_t bulletType = 0;
    int32_t actionID = 0;
    int32_t damageType = 0;
    /// The part that is hit, a `PbProtocol::EActorPartType`.
    int32_t damagePart = 0;
    int32_t serialNum = 0;
    float powerRatio = 0;

    // Metres, seconds, metres a second.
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
    /// How many seconds the ended bullet stays, for its trail to fade.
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
    /// The state of a bowling ball: 0 in the air, 2 once it has landed.
    int32_t groundCnt = 0;
    /// Where a bowling ball is seen, and how it is turned there.
    Vector3 seenPosition;
    Quaternion seenRotation;
    /// The skill that the bullet's hits name in the monster mode; 0 for none.
    int32_t nPVELocalBulletSkillId = 0;
    /// The game time at which the bullet last hurt on its way, or should have between two frames.
    double damageOverTime = 0;
    /// The indices of the actors who were hurt already.
    std::vector<int32_t> doDamageEntitiesIndex;

    /// Forgets the last flight; only the memory of its texts and its list stays.
    void Renew();
    /// Takes the values of the row. The local player's upgrades change speed and size.
    void SetInfoData(const GameEntity* shooter, const PbProtocol::BulletInfosData& info);
    /// Sets the bullet flying with the effect of its model.
    void SetTransform(const Transform* root, const std::string& bulletPath);
};

}  // namespace Quillory
