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
    /// Turn speed from the bullet's table row. Not used.
    float tarckTurnSpeed = 0;
    /// `elapsedTime`: seconds since the last search for a target. `trackInterval`: seconds between searches.
    float elapsedTime = 0, trackInterval = 0;
    /// True until the bullet first acquires a target. Until then, the bullet searches for one in every step.
    bool isInit = true;
};

/// Data of a bullet of the type `TurnBack` or `Spike`.
class BulletTurnBackComponent final : public IComponent {
public:
    /// `startScale`: the bullet's scale when it starts to fly out, and again when it starts to fly back. `endScale`:
    /// its scale at the end of both flights.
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
    /// `alterObj`: mark on the ground while the missile charges. `loopEffectObj`: effect that is shown instead of the
    /// missile's model while it charges.
    EffectHandle alterObj, loopEffectObj;
    /// Real time in seconds at which the missile is released.
    double shootTimestamp = 0;
    /// Position of the charging missile, relative to its owner.
    Vector3 muzzleOffset;
    Vector3 alterScale = Vector3::One();
    float scaleRatio = 1;
    /// Whether the missile slides along walls.
    bool bUsePhysics = false;

    // The next two functions change pooled objects. `RestoreObjects` undoes the changes.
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

/// Actors that the bullet has already damaged. The bullet can't damage them again until it rebounds, turns back,
/// completes a circle or finds a new target.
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

/// How a bullet splits into smaller bullets when it is destroyed. Each list has one entry per split; the last entry
/// also applies to all later splits.
struct BulletSplit {
    int32_t splitMaxCnt = 0, curSplitCnt = 0;
    std::vector<int32_t> newSplitCnts;
    /// `splitAngles`: angle of the whole fan in degrees. Has an additional first entry, for the shot itself.
    /// `splitRatios`: scale of the new bullets, relative to the old one.
    std::vector<float> splitAngles, splitRatios;
};

class BulletSplitComponent final : public IComponent, public BulletSplit {
public:
    void Init(const BulletSplit& split) { static_cast<BulletSplit&>(*this) = split; }
};

/// Attached to a bullet that destroys enemy bullets.
class BulletWithstandComponent final : public IComponent {
public:
    /// IDs of the enemy bullets that this bullet can destroy, from the table BulletInfos.
    std::vector<int32_t> includeBulletIds;
    /// Half the edge length of the bullet's bounding box, in metres.
    float bulletRadius = 0;
    int32_t bulletId = 0;

    void Init(const PbProtocol::BulletInfosData& row);
};

}  // namespace Quillory
