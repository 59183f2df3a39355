#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "battle/pve/skills/PVE2BulletRenderData.h"

namespace Quillory {

class Transform;
struct BulletSplit;

/// What every new bullet is told.
struct BulletLaunch {
    const PbProtocol::BulletInfosData& row;
    uint64_t ownIndex = 0;
    /// Where the bullet starts and ends. A target of zero gives it no direction.
    Vector3 srcPos, targetPos;
    /// The size of the bullet's model alone.
    Vector3 scale = Vector3::One();
};

/// How a bullet flies; see the same fields of `PVE2BulletRenderData`.
struct BulletCourse {
    PVEBulletType bulletType = PVEBulletType::Normal;
    Vector3 nextFwd;
    float maxDis = 0;
    bool isTargetExplore = false;
};

struct BounceThrow {
    /// Degrees upwards and to the right, from the root's forward.
    Vector2 offsetAngle;
    /// How many metres above the ground the bullet starts.
    float offsetY = 0;
    const Transform& root;
    float gravity = 0;
};

struct MissileCharge {
    /// Where the missile waits, along its owner's axes.
    Vector3 offset;
    /// The asset path of the mark on the ground; empty for none.
    const std::string& alterPath;
    Vector3 alterScale = Vector3::One();
    /// Seconds of real time for which the missile charges.
    float delayTime = 0;
    float scaleRatio = 1;
    bool bUsePhysics = false;
};

/// The bullets of one skill of one actor, by keys that count up and never come again. What names a key that is not
/// there does nothing.
class PVE2BulletContainer {
public:
    using BulletMap = std::map<uint32_t, PVE2BulletRenderData>;

    explicit PVE2BulletContainer(int32_t skillId) : ownerSkillId(skillId) {}

    PVE2BulletRenderData& CreateBullet(const BulletLaunch& launch, const BulletCourse& course);
    void CreateBounceBullet(const BulletLaunch& launch, const BounceThrow& how);
    void CreateSpiltBullet(const BulletLaunch& launch, const BulletSplit& split);
    void CreateChargeMissibleBullet(const BulletLaunch& launch, const MissileCharge& how);
    /// Adds a bullet that lies at the point until its particle has hit something. Gives its key.
    uint32_t CreateParticleBullet(const Vector3& targetPos, const PbProtocol::BulletInfosData& row);

    /// Does one fixed step of all flights; the centre is where the actor stands.
    void UpdateBulletPos(const Vector3& centerPos);
    void SetReboundBulletNewTargetPos(uint32_t bulletIdx, const Vector3& targetPos, const Vector3& nextFwd);
    /// Lets the bullet explode where it is and hop on; to a target of zero as far as it gets.
    void SetBounceBulletNewTarget(uint32_t bulletIdx, const Vector3& targetPos, const Vector3& nextFwd);

    /// Lists the bullet for the next clean-up.
    void AddExplodedBullet(uint32_t nIdx);
    void OnParticleBulletExploded(uint32_t idx);
    /// Ends the bullet, with its explosion and its splitting.
    void DestroyBullet(uint32_t nIdx);
    /// Destroys the listed bullets.
    void CleanUpBulletList();
    /// Ends bullets after a pass over the last `GetBulletTempJobData`: those that were listed by then, and these slots.
    void CleanUpBulletList(std::span<const int32_t> hitAgentBullets, std::span<const PVE2BulletJobData> bulletLists);
    /// Lets all bullets explode.
    void ClearBulletList();
    /// Removes all bullets in silence.
    void Destroy();

    const BulletMap& GetBulletMap() const { return bulletList; }
    // Each appends, in the order of the keys.
    void GetBulletTempJobData(std::vector<PVE2BulletJobData>& data);
    /// Appends the rebounding and tracking bullets that are at the end of their leg.
    void GetBulletReboundTempJobData(std::vector<PVE2ReboundBulletJobData>& data) const;
    /// Appends nothing: bouncing bullets turn within their flight.
    void GetBulletBounceTempJobData(std::vector<PVE2ReboundBulletJobData>&) const {}

private:
    class Flight;

    /// The bullet of that key; none too when its entity is gone.
    PVE2BulletRenderData* Find(uint32_t key);
    PVE2BulletRenderData& Add(const PbProtocol::BulletInfosData& row, std::span<const int> components,
                              const Vector3& position);
    void Split(const PVE2BulletRenderData& bullet) const;
    void DestroyListed(size_t count);
    void addExploadedTargetFilter(const PVE2BulletRenderData& bullet) const;

    int32_t ownerSkillId;
    BulletMap bulletList;
    uint32_t bulletCreationIndex = 0;
    /// The bullets that have exploded, and how many of them the hit jobs have been given.
    std::vector<uint32_t> hitGroundBulletList;
    size_t mListedForJobs = 0;
    /// Whom the tracking bullets may choose in this step.
    std::vector<GameEntity*> tmpTargetList;
};

}  // namespace Quillory
