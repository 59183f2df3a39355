#pragma once

#include <algorithm>
#include <vector>

#include "battle/effects/EffectLevelManager.h"
#include "ecs/framework/IComponent.h"
#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class Transform;

class BulletTrackComponent final : public IComponent {
public:
    EntityRef target;
    /// The turn speed from the bullet's row. Not used.
    float tarckTurnSpeed = 0;
    /// `elapsedTime`: seconds since the last search for a target. `trackInterval`: seconds between searches.
    float elapsedTime = 0, trackInterval = 0;
    /// Whether the bullet hasn't had a target yet. If so, it searches in every step.
    bool isInit = true;
};

/// Data of a bullet that flies out and back, or of a spike.
class BulletTurnBackComponent final : public IComponent {
public:
    /// Scale at the start and at the end of a leg.
    Vector3 startScale, endScale;
    Vector3 startPos;
    float turnBackDis = 0;
};

class BulletBounceComponent final : public IComponent {
public:
    Vector3 curSpeed;
    /// Downward acceleration.
    float gravity = 0;
};

class BulletChargeMissibleComponent final : public IComponent {
public:
    /// `alterObj`: a mark on the ground while the missile charges. `loopEffectObj`: replaces the missile's model in the
    /// meantime.
    EffectHandle alterObj, loopEffectObj;
    /// When the missile is released, in seconds of real time.
    double shootTimestamp = 0;
    /// Where the missile charges, relative to its owner.
    Vector3 muzzleOffset;
    Vector3 alterScale = Vector3::One();
    float scaleRatio = 1;
    /// Whether the missile slides along walls.
    bool bUsePhysics = false;

    /// The next two functions change pooled objects. `RestoreObjects` undoes the changes.
    void Enlarge(Transform& part);
    void Hide(SceneObject& model);
    /// Removes the charging effect and shows the missile's model.
    void EndCharging();
    void RestoreObjects();

    void InternalDestroy() override;

private:
    Ref<Transform> mEnlarged;
    Vector3 mFirstScale;
    Ref<SceneObject> mHidden;
};

/// The actors that the bullet has already hurt on its current leg. It hurts each actor only once per leg.
class BulletDamagedRecordComponent final : public IComponent {
public:
    void SetDamagedEntityId(int32_t id) {
        if (!CheckEntityIsDamaged(id)) mDamaged.push_back(id);
    }
    bool CheckEntityIsDamaged(int32_t id) const { return std::ranges::find(mDamaged, id) != mDamaged.end(); }
    void ResetDamageRecord() { mDamaged.clear(); }

private:
    std::vector<int32_t> mDamaged;
};

/// How a bullet splits into smaller ones at its end. The lists have one entry per generation. The last entry also
/// applies to later generations.
struct BulletSplit {
    int32_t splitMaxCnt = 0, curSplitCnt = 0;
    std::vector<int32_t> newSplitCnts;
    /// `splitAngles`: angle of the fan in degrees. `splitRatios`: scale of the new bullets, relative to the old one.
    std::vector<float> splitAngles, splitRatios;
};

class BulletSplitComponent final : public IComponent, public BulletSplit {
public:
    void Init(const BulletSplit& split) { static_cast<BulletSplit&>(*this) = split; }
};

/// Attached to a bullet that destroys bullets of the other side.
class BulletWithstandComponent final : public IComponent {
public:
    /// Row IDs of the bullets that this bullet destroys.
    std::vector<int32_t> includeBulletIds;
    /// Half the size of the bullet's box, in metres.
    float bulletRadius = 0;
    int32_t bulletId = 0;

    void Init(const PbProtocol::BulletInfosData& row);
};

}  // namespace Quillory
