#include "battle/match/SceneInfoComponent.h"

#include "battle/GameCoreUtil.h"
#include "core/events/RaiseEvent.h"
#include "engine/base/Debug.h"
#include "engine/base/Error.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

void SceneInfoComponent::OnBattle2CRoomInfoNotify(const PbProtocol::Battle2CRoomInfoNotify& roomInfo) {
    if (!FindRows(roomInfo.sceneTblId)) return;
    gameModeId = gameModeInfosData->score_type;
    GameCoreUtil::SetGameModelId(gameModeId);
    roomID = roomInfo.sceneId;
    running = true;
    selfCamp = roomInfo.camp;
    GameCoreUtil::SetNewSyncMode(roomInfo.newSyncMode);
}

bool SceneInfoComponent::FindRows(int32_t sceneTblId) {
    auto& profiles = need(Manager::Get<ProfileManager>(), "config tables");
    sceneInfosData = profiles.GetSceneInfosDataByID(sceneTblId);
    if (!sceneInfosData) {
        Debug::LogError("sceneInfo == null :{0}", sceneTblId);
        return false;
    }
    gameModeInfosData = profiles.GetGameModeInfosDataByID(sceneInfosData->game_mode_id);
    if (!gameModeInfosData) {
        Debug::LogError("not find game mode id: {0}", sceneInfosData->game_mode_id);
        return false;
    }
    mRules.clear();
    if (!gameModeInfosData->game_rules) return true;
    for (const int32_t id : gameModeInfosData->game_rules->values) {
        if (const auto* rule = profiles.GetGameRuleInfoDataByID(id)) mRules[rule->rule_emum_id] = rule;
        else Debug::LogError("Can't Find RuleInfoData {0} in GameRuleInfo table", id);
    }
    return true;
}

void SceneInfoComponent::SetSceneStatus(int32_t status) {
    if (status <= mSceneStatus) return;
    mSceneStatus = status;
    RaiseEvent(Quillory_ECS_GamePlay_OnSceneStatusChange, [&](EvtParam& param) { param.iParam = status; });
}

const PbProtocol::GameRuleInfoData* SceneInfoComponent::RuleData(int32_t ruleType) const {
    const auto found = mRules.find(ruleType);
    return found == mRules.end() ? nullptr : found->second;
}

void SceneInfoComponent::InternalDestroy() {
    GameCoreUtil::SetNewSyncMode(false);
    GameCoreUtil::SetGameModelId(0);
}

REGISTER_ENTITY_COMPONENT(SceneInfoComponent)

}  // namespace Quillory
