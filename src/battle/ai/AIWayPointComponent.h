#pragma once

#include <cmath>
#include <map>

#include "ecs/world/AIModule.h"
#include "engine/math/Vector.h"

namespace Quillory {

struct MoveAreasInfo;

/// The areas on the map to which bots may walk. Attached to the entity that `AIModule::GetSingleEntity` returns.
class AIWayPointComponent final : public IComponent {
public:
    static constexpr Vector3 kNoGoal{-INFINITY, -INFINITY, -INFINITY};

    /// Returns the areas of the map. While their asset is missing, returns null and tries again in the next call.
    const MoveAreasInfo* GetAreasInfo();
    /// Returns a point in the football goal in which the given camp must score. The point is chosen at random once per
    /// battle. If there is no goal, returns `kNoGoal`, which isn't `Finite()`.
    Vector3 GetEnemyGoalPosition(int32_t camp);

private:
    static constexpr const char* WayPointFilePath = "MapInfos/{0}";

    std::shared_ptr<const MoveAreasInfo> moveAreasInfo;
    std::map<int32_t, Vector3> Camp2EnemyGoalPositionDic;
};

}  // namespace Quillory
