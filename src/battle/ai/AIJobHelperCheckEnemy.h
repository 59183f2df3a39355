#pragma once

#include <memory>
#include <vector>

#include "ecs/framework/Group.h"
#include "ecs/world/GameEntity.h"
#include "engine/jobs/Job.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Searches for the nearest suitable entity in front of a bot, on a worker thread. Call `FillJobData` and
/// `CreateFindEnemyJob` in one tick, and `GetNeareastEntity` in a later one.
class AIJobHelperCheckEnemy final : public Tracked {
public:
    enum class SearchType { Enemy, FootBall, SceneItem, Door, Weapon };

    /// Maximum number of candidates in one search.
    static constexpr size_t BUFFER_SIZE = 1000;

    ~AIJobHelperCheckEnemy() { Destroy(); }

    void Create();
    void Destroy();

    /// Copies the data of all candidates for the search. Skips the bot itself, whose index is `aiIndex`.
    void FillJobData(const Group<GameEntity>& targets, uint64_t aiIndex);
    /// Starts the search in a sector with an opening angle of `angle` degrees.
    void CreateFindEnemyJob(int32_t camp, const Vector3& forward, const Vector3& position, float angle, float range,
                            SearchType searchType);
    bool CheckComplete() const { return m_hFindEnemyJob.IsCompleted(); }

    /// Returns the nearest entity. Null if there is none, or if the search is still running.
    GameEntity* GetNeareastEntity() const;
    /// Returns the nearest entity if it has this ID in the table ActorInfos, otherwise null.
    GameEntity* GetNeareastEntity(int32_t actorId) const;
    /// Returns the nearest entity if it is a weapon and `itemType` is `EItemType_Weapon`, otherwise null.
    GameEntity* GetNeareastEntity(PbProtocol::EItemType itemType) const;

    /// Returns whether bots of `ownCamp` treat an actor with these values as an enemy. `state` contains `State` flags.
    static bool CountsAsEnemy(int32_t ownCamp, int32_t camp, int32_t actorType, bool canBeHurt, uint32_t state);

private:
    struct FindEnemyJob;

    std::shared_ptr<FindEnemyJob> mJob;
    std::vector<EntityRef> m_kGameEntityCache;
    JobHandle m_hFindEnemyJob;
};

}  // namespace Quillory
