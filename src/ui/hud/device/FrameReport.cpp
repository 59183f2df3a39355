#include "ui/hud/device/FrameReport.h"

#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/loading/BattleStart.h"
#include "core/managers/GlobalConst.h"
#include "net/Requests.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/Lobby.h"
#include "protocol/messages/TablesQToW.h"
#include "ui/hud/common/FPS.h"

namespace Quillory {

namespace {

/// Returns the measured frame rate, the loading times and the graphics settings in JSON, as the server expects them.
std::string FrameReportOf(int64_t battleId, bool withLevel) {
    const FPS::FpsSample& sample = FPS::fpsSample();
    const GlobalConst& settings = Runtime::State<GlobalConst>();
    std::string json;
    const auto add = [&json](const char* key, auto number) {
        json += json.empty() ? '{' : ',';
        json += Format("\"{0}\":{1}", key, number);
    };
    add("quality", std::max(GlobalConst::GetQualityLvFromEnum(settings.CurQuality), 0));
    add("IsNewSyncMode", IsNewSyncMode() ? 1 : 0);
    add("FPS_avg", sample.AvgFps());
    add("FPS_min", sample.MinFpsTime());
    add("FPS_max", sample.MaxFpsTime());
    add("Jank0", sample.Jank0);
    add("Jank1", sample.Jank1);
    add("Jank2", sample.Jank2);
    add("TotalFrame", sample.TotalFrame());
    add("SceneCost", BattleStart::loadBattleSceneCost());
    add("ExtraResCost", BattleStart::loadExtraResourceCost());
    add("CurQuality", settings.CurQuality);
    add("CurFPS", settings.CurFPS);
    add("CurShadow", settings.CurShadow);
    add("CurPP", settings.CurPP);
    add("CurSSAO", settings.CurSSAO);
    add("CurFSR", settings.CurFSR);
    if (const SceneInfoComponent* scene = GetSceneInfo(); scene && scene->sceneInfosData) {
        add("sceneInfos_tbId", scene->sceneInfosData->tblId);
        if (withLevel) add("pveId", scene->CurPveId());
        add("game_mode_id", scene->sceneInfosData->game_mode_id);
    }
    add("battle_id", battleId);
    return json + '}';
}

}  // namespace

void SendFpsToServer(int64_t battleId, bool withLevel) {
    constexpr int32_t kFrameRateEvent = 1022;
    const FightGame* battle = GetFightGame();
    if (!battle) return;
    FPS::EndSample();
    Send(PbProtocol::C2LobbyTaLogReportReq{
        .playerId = battle->localPlayerId, .eventId = kFrameRateEvent, .eventStr = FrameReportOf(battleId, withLevel)});
}

}  // namespace Quillory
