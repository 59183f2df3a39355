#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "battle/pve/skills/PVE2BulletRenderData.h"

namespace Quillory {

class Transform;
struct BulletSplit;

/// Parameters for all types of bullets.
struct BulletLaunch {
    const PbProtocol::BulletInfosData& row;
    uint64_t ownIndex = 0;
    /// Start and end of the flight. If `targetPos` is zero, the caller has to set the direction.
    Vector3 srcPos, targetPos;
    /// Scale of the visible model only.
    Vector3 scale = Vector3::One();
};

/// How a bullet flies. `PVE2BulletRenderData` explains the fields.
struct BulletCourse {
    PVEBulletType bulletType = PVEBulletType::Normal;
    Vector3 nextFwd;
    float maxDis = 0;
    bool isTargetExplore = false;
};

struct BounceThrow {
    /// Launch angles in degrees, relative to `root`: x is up, y is to the right.
    Vector2 offsetAngle;
    /// Height above the ground at which the bullet starts, in metres.
    float offsetY = 0;
    const Transform& root;
    float gravity = 0;
};

struct MissileCharge {
    /// Position of the charging missile, relative to its owner.
    Vector3 offset;
    /// Asset path of the mark on the ground. Empty if there is none.
    const std::string& alterPath;
    Vector3 alterScale = Vector3::One();
    /// Charging time, in seconds of real time.
    float delayTime = 0;
    float scaleRatio = 1;
    bool bUsePhysics = false;
};

/// The bullets of one skill of one actor. Each bullet is identified by a key, which is never reused. Functions do
/// nothing if the key belongs to a bullet that no longer exists.
class PVE2BulletContainer {
public:
    using BulletMap = std::map<uint32_t, PVE2BulletRenderData>;

    explicit PVE2BulletContainer(int32_t skillId) : ownerSkillId(skillId) {}

    /// Fires a bullet. The next functions do the same for bullets that need more parameters.
    PVE2BulletRenderData& CreateBullet(const BulletLaunch& launch, const BulletCourse& course);
    void CreateBounceBullet(const BulletLaunch& launch, const BounceThrow& params);
    void CreateSpiltBullet(const BulletLaunch& launch, const BulletSplit& split);
    /// Creates a missile that first charges next to its owner, and then flies forward.
    void CreateChargeMissibleBullet(const BulletLaunch& launch, const MissileCharge& params);
    /// Adds a bullet that represents a particle. Returns the bullet's key. The bullet stays at `targetPos` until the
    /// particle has hit something.
    uint32_t CreateParticleBullet(const Vector3& targetPos, const PbProtocol::BulletInfosData& row);

    /// Moves all bullets by one fixed step. `centerPos` is the position of their owner.
    void UpdateBulletPos(const Vector3& centerPos);
    void SetReboundBulletNewTargetPos(uint32_t bulletIdx, const Vector3& targetPos, const Vector3& nextFwd);
    /// Makes the bullet explode and then continue bouncing. `targetPos`: the point on a wall that the bullet will hit
    /// next, or zero if there is no wall.
    void SetBounceBulletNewTarget(uint32_t bulletIdx, const Vector3& targetPos, const Vector3& nextFwd);

    /// Marks the bullet to be destroyed by the next call of `CleanUpBulletList`.
    void AddExplodedBullet(uint32_t nIdx);
    void OnParticleBulletExploded(uint32_t idx);
    /// Removes the bullet, plays its explosion and, if it can split, creates the new bullets.
    void DestroyBullet(uint32_t nIdx);
    /// Destroys all bullets that were added with `AddExplodedBullet`.
    void CleanUpBulletList();
    /// Call this after the hit tests. Destroys the bullets that hit something, and those that had exploded before the
    /// tests. `hitAgentBullets`: the bullets that hit something, as indices in `bulletLists`.
    void CleanUpBulletList(std::span<const int32_t> hitAgentBullets, std::span<const PVE2BulletJobData> bulletLists);
    /// Makes all bullets explode, without splitting.
    void ClearBulletList();
    /// Removes all bullets. They don't explode.
    void Destroy();

    const BulletMap& GetBulletMap() const { return bulletList; }
    /// Appends the data of all bullets, sorted by key.
    void GetBulletTempJobData(std::vector<PVE2BulletJobData>& data);
    /// Appends the rebounding and tracking bullets that have reached their `targetPos`, and therefore need a new one.
    void GetBulletReboundTempJobData(std::vector<PVE2ReboundBulletJobData>& data) const;
    /// Does nothing. Bouncing bullets already change their direction in `UpdateBulletPos`.
    void GetBulletBounceTempJobData(std::vector<PVE2ReboundBulletJobData>&) const {}

private:
    class Flight;

    /// Returns the bullet with this key. Null if there is none, or if its entity was destroyed.
    PVE2BulletRenderData* Find(uint32_t key);
    PVE2BulletRenderData& Add(const PbProtocol::BulletInfosData& row, std::span<const int> components,
                              const Vector3& position);
    void Split(const PVE2BulletRenderData& bullet) const;
    void DestroyListed(size_t count);
    void addExploadedTargetFilter(const PVE2BulletRenderData& bullet) const;

    int32_t ownerSkillId;
    BulletMap bulletList;
    uint32_t bulletCreationIndex = 0;
    /// Keys of the bullets that have exploded. The first `mExplodedBeforeJobs` of them are part of the current hit
    /// tests.
    std::vector<uint32_t> hitGroundBulletList;
    size_t mExplodedBeforeJobs = 0;
    /// Possible targets for tracking bullets in this step.
    std::vector<GameEntity*> tmpTargetList;
};

}  // namespace Quillory
