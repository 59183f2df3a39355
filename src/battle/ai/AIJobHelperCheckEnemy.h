#pragma once

#include <memory>
#include <vector>

#include "ecs/framework/Group.h"
#include "ecs/world/GameEntity.h"
#include "engine/jobs/Job.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Finds the nearest of a group in a fan, on a worker: fill and start in one tick, read in a later one.
class AIJobHelperCheckEnemy final : public Tracked {
public:
    enum class SearchType { Enemy, FootBall, SceneItem, Door, Weapon };

    /// The most candidates of one search.
    static constexpr size_t BUFFER_SIZE = 1000;

    ~AIJobHelperCheckEnemy() { Destroy(); }

    void Create();
    void Destroy();

    /// Takes the candidates, without the searcher, whose index is `aiIndex`.
    void FillJobData(const Group<GameEntity>& targets, uint64_t aiIndex);
    /// Starts the search. The angle is the fan's whole opening, in degrees.
    void CreateFindEnemyJob(int32_t camp, const Vector3& forward, const Vector3& position, float angle, float range,
                            SearchType searchType);
    bool CheckComplete() const { return m_hFindEnemyJob.IsCompleted(); }

    /// The nearest; none until the search is complete. The other two give it only if it is of that row, or a weapon.
    GameEntity* GetNeareastEntity() const;
    GameEntity* GetNeareastEntity(int32_t actorId) const;
    GameEntity* GetNeareastEntity(PbProtocol::EItemType itemType) const;

    /// Whether a bot of that camp takes such an actor for an enemy. The state is a `State`.
    static bool CountsAsEnemy(int32_t ownCamp, int32_t camp, int32_t actorType, bool canBeHurt, uint32_t state);

private:
    struct FindEnemyJob;

    std::shared_ptr<FindEnemyJob> mJob;
    std::vector<EntityRef> m_kGameEntityCache;
    JobHandle m_hFindEnemyJob;
};

}  // namespace Quillory
