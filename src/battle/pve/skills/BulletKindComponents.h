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
    /// The speed of the turn by the bullet's row, which does not limit it.
    float tarckTurnSpeed = 0;
    /// Seconds since the last search, and between two.
    float elapsedTime = 0, trackInterval = 0;
    /// Whether the bullet has not had a target yet, and searches in every step.
    bool isInit = true;
};

/// The way of a bullet that flies out and back; also on a spike.
class BulletTurnBackComponent final : public IComponent {
public:
    /// The sizes at the two ends of a leg.
    Vector3 startScale, endScale;
    Vector3 startPos;
    float turnBackDis = 0;
};

class BulletBounceComponent final : public IComponent {
public:
    Vector3 curSpeed;
    /// The acceleration that pulls the bullet down.
    float gravity = 0;
};

class BulletChargeMissibleComponent final : public IComponent {
public:
    /// What shows while the missile charges: the mark on the ground, and the effect that stands in for its model.
    EffectHandle alterObj, loopEffectObj;
    /// The real time of the missile's release, in seconds.
    double shootTimestamp = 0;
    /// Where the missile waits, along its owner's axes.
    Vector3 muzzleOffset;
    Vector3 alterScale = Vector3::One();
    float scaleRatio = 1;
    /// Whether the missile slides along walls.
    bool bUsePhysics = false;

    /// These two change pooled objects until `RestoreObjects`.
    void Enlarge(Transform& part);
    void Hide(SceneObject& model);
    /// Ends the charging effect, and shows the model again.
    void EndCharging();
    void RestoreObjects();

    void InternalDestroy() override;

private:
    Ref<Transform> mEnlarged;
    Vector3 mFirstScale;
    Ref<SceneObject> mHidden;
};

/// Whom the bullet has hurt on its present leg.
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

/// How a bullet falls apart at its end. The lists go by generation, and their last entry holds for later ones.
struct BulletSplit {
    int32_t splitMaxCnt = 0, curSplitCnt = 0;
    std::vector<int32_t> newSplitCnts;
    /// The widths of the fans in degrees, and the sizes of the new bullets.
    std::vector<float> splitAngles, splitRatios;
};

class BulletSplitComponent final : public IComponent, public BulletSplit {
public:
    void Init(const BulletSplit& split) { static_cast<BulletSplit&>(*this) = split; }
};

/// On a bullet that stops those of the other side.
class BulletWithstandComponent final : public IComponent {
public:
    /// The rows of the bullets that it stops.
    std::vector<int32_t> includeBulletIds;
    /// Half the side of the bullet's box, in metres.
    float bulletRadius = 0;
    int32_t bulletId = 0;

    void Init(const PbProtocol::BulletInfosData& row);
};

}  // namespace Quillory
