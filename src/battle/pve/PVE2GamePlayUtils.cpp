#include "battle/pve/PVE2GamePlayUtils.h"

#include "battle/game/TimeManager.h"
#include "battle/match/RoundStartComponent.h"
#include "battle/match/SceneTimeComponent.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory::PVE2GamePlayUtils {

int64_t GetServerLogicTimeSinceStart(const GameEntity& scene) {
    const int64_t start = need(scene.roundStartComponent(), "round").GetStartTime();
    if (start == 0) return 0;
    const int64_t paused = need(scene.sceneTimeComponent(), "clock of the scene").TotalPauseTimeMS;
    return std::max<int64_t>(TimeManager::GetServerTime() - start - paused, 0);
}

int64_t GetServerLogicTimeSinceBossFightStart(const GameEntity& scene) {
    const int64_t start = need(scene.sceneTimeComponent(), "clock of the scene").BOSSFightPauseTimeMS;
    return std::max<int64_t>(TimeManager::GetServerTime() - start, 0);
}

void SetBossFightState(GameEntity&) {
    NotBuiltYet("PVE2GamePlayUtils::SetBossFightState");
}

void ResotreBossFightState(GameEntity&) {
    NotBuiltYet("PVE2GamePlayUtils::ResotreBossFightState");
}

}  // namespace Quillory::PVE2GamePlayUtils
