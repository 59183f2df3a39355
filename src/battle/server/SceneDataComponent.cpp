#include "battle/server/SceneDataComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/TimeManager.h"
#include "battle/server/GameServerUtil.h"
#include "engine/base/Debug.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory::LocalServer {

using namespace PbProtocol;

bool SceneDataComponent::Init(int32_t sceneTableId) {
    const FightGame* battle = GetFightGame();
    localId = battle ? battle->localPlayerId : 0;
    GameServerUtil::SetLocalPlayerId(localId);

    const SceneInfosData* scene = Tables().GetSceneInfosDataByID(sceneTableId);
    const GameModeInfosData* mode = scene ? Tables().GetGameModeInfosDataByID(scene->game_mode_id) : nullptr;
    if (!mode) {
        Debug::LogError("Local server: the scene {0} or its mode has no row", sceneTableId);
        return false;
    }
    sceneInfosData = scene;
    gameModeInfosData = mode;
    roundBeginTime = TimeManager::GetServerTime();
    roundOverTime = kNoEnd;
    localCamp = kPlayerCamp;
    return true;
}

void SceneDataComponent::AddServerEntity(int32_t index) {
    actorBattleInfos[index].index = index;
}

ActorBattleInfo* SceneDataComponent::GetBattleInfo(int32_t index) {
    const auto found = actorBattleInfos.find(index);
    return found == actorBattleInfos.end() ? nullptr : &found->second;
}

void SceneDataComponent::Searlize(Battle2CRoomInfoNotify& room) const {
    room.sceneId = sceneid;
    room.sceneTblId = sceneInfosData->tblId;
    room.roundBeginTime = roundBeginTime;
    room.roundOverTime = roundOverTime;
    // Despite its name, this column contains the `EGameModeType`.
    room.gameMode = gameModeInfosData->score_type;
    room.curMs = TimeManager::GetServerTime();
    room.camp = kPlayerCamp;
    for (const auto& [index, record] : actorBattleInfos) room.actorBattleInfos.Add(record);
}

/// The mode lists its rules. For a rule about personal scores, `param3` lists the actions that are worth a point, as
/// IDs of rows in SceneScoreRule. An action that is listed several times is worth several points.
int32_t SceneDataComponent::PointsFor(int32_t ruletype) const {
    if (!IsSetUp()) return 0;
    int32_t points = 0;
    for (const int32_t ruleId : ValuesOf(gameModeInfosData->game_rules)) {
        const GameRuleInfoData* rule = Tables().GetGameRuleInfoDataByID(ruleId);
        if (!rule || rule->rule_emum_id != EGRT_PersonScore) continue;
        for (const int32_t scoreRuleId : ValuesOf(rule->param3)) {
            const SceneScoreRuleData* scoreRule = Tables().GetSceneScoreRuleDataByID(scoreRuleId);
            if (scoreRule && scoreRule->ruletype == ruletype) ++points;
        }
    }
    return points;
}

int32_t SceneDataComponent::ScoreThreshold() const {
    if (!IsSetUp() || !gameModeInfosData->gameover_cond) return 0;
    int32_t threshold = 0;
    for (const vector3& condition : gameModeInfosData->gameover_cond->vector3_list) {
        const int32_t type = condition.x, value = condition.y;
        if (type == EBattleOverType_ScoreValue || type == EBattleOverType_ScoreHoldTime) threshold = value;
    }
    return threshold;
}

REGISTER_ENTITY_COMPONENT(SceneDataComponent)

}  // namespace Quillory::LocalServer
