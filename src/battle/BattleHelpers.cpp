#include "battle/BattleHelpers.h"

#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/managers/Manager.h"
#include "core/profiling/FrameAnalyzer.h"
#include "ecs/world/BattleCallbacks.h"
#include "engine/base/Runtime.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

namespace {

struct BattleState {
    Ref<FightGame> fightGame;
    bool isNewSyncMode = false;
    bool isAutoBattle = false;
    int32_t gameModelId = 0;
    Ref<FrameAnalyzer> frameAnalyzer;
};

BattleState& GetBattleState() {
    return Runtime::State<BattleState>();
}

FrameAnalyzer* GetFrameAnalyzer() {
    Ref<FrameAnalyzer>& analyzer = GetBattleState().frameAnalyzer;
    if (!analyzer) {
        const SceneObject* entry = SceneObject::Find("Entry");
        analyzer = entry ? entry->GetComponent<FrameAnalyzer>() : nullptr;
    }
    return analyzer.Get();
}

}  // namespace

FightGame* GetFightGame() {
    Ref<FightGame>& fightGame = GetBattleState().fightGame;
    if (!fightGame) fightGame = Manager::Get<FightGame>();
    return fightGame.Get();
}

SceneInfoComponent* GetSceneInfo() {
    FightGame* battle = GetFightGame();
    return battle ? battle->world().GetSingleEntity().sceneInfo() : nullptr;
}

bool IsNewSyncMode() {
    return GetBattleState().isNewSyncMode;
}

void SetNewSyncMode(bool newSyncMode) {
    GetBattleState().isNewSyncMode = newSyncMode;
}

int32_t GameModelId() {
    return GetBattleState().gameModelId;
}

void SetGameModelId(int32_t mode) {
    GetBattleState().gameModelId = mode;
}

bool IsAutoBattle() {
    return GetBattleState().isAutoBattle;
}

void SetAutoBattle(bool value) {
    if (GetBattleState().isAutoBattle == value) return;
    GetBattleState().isAutoBattle = value;
    FightGame* battle = GetFightGame();
    GameEntity* player = battle ? battle->localPlayer.Get() : nullptr;
    if (player) NotifyComponents(*player, BattleCallbacks::kAutoBattle, &IBattleCallbacks::OnAutoBattle, value);
}

bool IsGameProcessing() {
    const SceneInfoComponent* scene = GetSceneInfo();
    return scene && scene->GetSceneStatus() == PbProtocol::ESceneStatus_Battle && !GetFightGame()->Pause();
}

std::string GetCurrentSceneName() {
    const SceneInfoComponent* scene = GetSceneInfo();
    return scene && scene->sceneInfosData ? scene->sceneInfosData->scene_path : std::string();
}

int32_t GetPlayerCamp() {
    const SceneInfoComponent* scene = GetSceneInfo();
    return scene ? scene->selfCamp : 0;
}

bool IsReconnect() {
    const FightGame* battle = GetFightGame();
    return battle && battle->isReconnect;
}

bool IsOwnCamp(int32_t camp) {
    const auto* player = GetPlayerComponent<ActorDataComponent>();
    return player && player->Camp == camp;
}

int32_t GetInkChannel(const GameEntity* entity) {
    const auto* actor = entity ? entity->actorDataComponent() : nullptr;
    return actor ? GetInkChannelByCamp(actor->Camp) : -1;
}

int32_t GetInkChannelByCamp(int32_t camp) {
    return camp == GetPlayerCamp() ? 0 : 1;
}

void ToggleRecordFrameData(bool record) {
    if (auto* analyzer = GetFrameAnalyzer()) analyzer->m_bStartRecord = record;
}

void DumpFrameData() {
    ToggleRecordFrameData(false);
    if (auto* analyzer = GetFrameAnalyzer()) analyzer->DumpFrameDataToLog(GetCurrentSceneName());
}

}  // namespace Quillory
