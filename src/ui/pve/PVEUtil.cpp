#include "ui/pve/PVEUtil.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/pve/PartsInfoComponent.h"
#include "core/events/RaiseEvent.h"
#include "core/lua/LuaManager.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "render/audio/AudioManager.h"
#include "render/effects/TimelineOperation.h"
#include "ui/framework/visibility/Visibility.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory::PVEUtil {

PartsInfoComponent* Parts() {
    return GetPlayerComponent<PartsInfoComponent>();
}

const PbProtocol::PassiveSkillInfosData* PartRow(int32_t partId) {
    return Tables().GetPassiveSkillInfosDataByID(partId);
}

const PbProtocol::PveInfoData* LevelRow() {
    const SceneInfoComponent* scene = GetSceneInfo();
    return scene ? Tables().GetPveInfoDataByID(scene->CurPveId()) : nullptr;
}

int32_t PlayerIndex() {
    const GameEntity* player = LocalPlayer();
    return player ? static_cast<int32_t>(player->Index()) : 0;
}

bool IsPaused() {
    const FightGame* battle = GetFightGame();
    return battle && battle->Pause();
}

void SendChoice(int32_t chooseType, int64_t timeStamp, int32_t partId) {
    Send(PbProtocol::C2BattlePassiveSkillChooseReq{
        .timeStamp = timeStamp, .choosePassiveSkillId = partId, .actorIndex = PlayerIndex(), .chooseType = chooseType});
}

void WatchRewardAd(int32_t sourceType, const ScriptValue& reward) {
    auto* lua = Manager::Get<LuaManager>();
    const ScriptValues answer =
        lua ? lua->CallLuaFunction("SDKManager.CheckNeedFetchAd", {sourceType}) : ScriptValues();
    const bool isRefused = !answer.empty() && answer[0].Is<bool>() && !answer[0].To<bool>();
    if (isRefused) return;

    const SceneInfoComponent* scene = GetSceneInfo();
    if (!scene) return;
    Send(PbProtocol::C2BattleWatchAdReq{
        .playerId = GetFightGame()->localPlayerId, .sceneId = scene->roomID, .sourceType = sourceType});
    if (lua) lua->CallLuaFunction("SDKManager.FetchRewardAd", {sourceType, reward, /*count=*/1});
}

void WatchAdForAllParts() {
    const PartsList* offer = Parts() ? Parts()->GetCurSelectParts() : nullptr;
    if (offer)
        WatchRewardAd(PbProtocol::EFetchRewardAdSourceType_PveAllBuff, std::to_string(offer->parts.front().timeStamp));
}

}  // namespace Quillory::PVEUtil
