#include "battle/ai/AIWayPointComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/ai/MoveAreas.h"
#include "engine/content/AssetRef.h"

namespace Quillory {

const MoveAreasInfo* AIWayPointComponent::GetAreasInfo() {
    if (!moveAreasInfo) {
        const std::string path = Format(WayPointFilePath, GetCurrentSceneName()) + "_areas";
        moveAreasInfo = AssetPaths::Load<MoveAreasInfo>(path);
    }
    return moveAreasInfo.get();
}

Vector3 AIWayPointComponent::GetEnemyGoalPosition(int32_t camp) {
    if (const auto known = Camp2EnemyGoalPositionDic.find(camp); known != Camp2EnemyGoalPositionDic.end())
        return known->second;
    const MoveAreasInfo* areas = GetAreasInfo();
    if (!areas) return kNoGoal;

    const auto isEnemyGoal = [&](const MoveAreaNode& area) { return camp != 0 && area._isGoal && area._camp != camp; };
    const auto goalArea = std::ranges::find_if(areas->_infos, isEnemyGoal);
    Vector3 goal = kNoGoal;
    if (goalArea != areas->_infos.end()) {
        const bool isOnNavMesh = goalArea->PickRandomPoint(goal);
        // Return the centre of the goal for now, and pick another point in the next call.
        if (!isOnNavMesh) return goalArea->_pos;
    }
    Camp2EnemyGoalPositionDic[camp] = goal;
    return goal;
}

REGISTER_ENTITY_COMPONENT(AIWayPointComponent)

}  // namespace Quillory
