#pragma once

#include <cmath>
#include <map>

#include "ecs/world/AIModule.h"
#include "engine/math/Vector.h"

namespace Quillory {

struct MoveAreasInfo;

/// Where bots may go on this map; on the single entity of their world.
class AIWayPointComponent final : public IComponent {
public:
    static constexpr Vector3 kNoGoal{-INFINITY, -INFINITY, -INFINITY};

    /// The areas of the map; none, and looked for again by the next call, as long as the asset is missing.
    const MoveAreasInfo* GetAreasInfo();
    /// The goal of the camp's enemies, the same for a whole battle; `kNoGoal`, which is not finite, for none.
    Vector3 GetEnemyGoalPosition(int32_t camp);

private:
    static constexpr const char* WayPointFilePath = "MapInfos/{0}";

    std::shared_ptr<const MoveAreasInfo> moveAreasInfo;
    std::map<int32_t, Vector3> Camp2EnemyGoalPositionDic;
};

}  // namespace Quillory
