#include "ui/hud/IngameWindowSerializer.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/GameValues.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/match/ModeWindows.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/rounds/SceneScoreComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/managers/AppParams.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/models/ChangeWeaponModel.h"
#include "ui/hud/models/PointSelectorModel.h"

namespace Quillory {

namespace {

struct CachedModels {
    /// The battle to which the models belong. Null once the battle has ended.
    Ref<SceneInfoComponent> battle;
    HudModels models;
};

TimeInfoModel ClockOf(const SceneInfoComponent& scene) {
    return {.StartTime = scene.roundBeginTime,
            .EndTime = scene.roundOverTime,
            .SceneRunning = scene.running,
            .RedRestTime = HudUtil::ConfigInt("game_warnning_rest_time"),
            .CountDownTime = HudUtil::ConfigInt("game_count_down_rest_time"),
            .DeltaTime = scene.deltaTime,
            .VictoryRushTime = HudUtil::ConfigInt("victory_rush_time")};
}

/// Returns the scores of both camps, and how often the local player has died. `index` and `ownCamp` are those of the
/// local player.
ScoreModel ScoresOf(SceneInfoComponent& scene, int32_t index, int32_t ownCamp) {
    const auto* numbers = scene.GetActorBattleByIndex(index);
    ScoreModel model{.GameMode = scene.gameModeId, .DeathCnt = numbers ? numbers->deathCnt : 0};
    if (const auto* scores = GetSceneComponent<SceneScoreComponent>()) {
        for (const auto& [camp, score] : scores->GetScore()) {
            // The model only has room for one enemy camp. If there are several, the last one counts.
            if (camp == ownCamp) model.Score1 = score;
            else model.Score2 = score;
        }
    }
    return model;
}

std::shared_ptr<PlayerDataModel> PlayersOf(const SceneInfoComponent& scene, int32_t index, int32_t camp) {
    std::vector<PlayerDataModel::PlayerData> players;
    for (const auto& actor : scene.GetActorNormalInfoList())
        players.push_back({actor.index, actor.name, actor.camp, actor.weaponSkinId});
    const auto* group = GetSceneComponent<ActorGroupComponent>();
    const int64_t id = group && group->actors.contains(index) ? group->actors.at(index).globalId : 0;
    return std::make_shared<PlayerDataModel>(id, index, camp, 1, players);
}

/// Finds the buff whose remaining time is shown next to the weapon. Despite its name, `WeaponModel` only contains this
/// buff. The player's buffs are grouped by the actor who caused them. Among those with a progress bar, this function
/// returns the first one of the last group.
WeaponModel TimedBuffOf(const GameEntity& player) {
    WeaponModel model;
    const auto* buffs = player.GetComponent<BuffComponent>();
    if (!buffs) return model;
    // Index of the actor who caused the buff in `model`.
    std::optional<int32_t> inflicter;
    for (const BuffData& buff : buffs->GetBuffList()) {
        const auto* row = Tables().GetBuffInfosDataByID(buff.buffId);
        const bool hasProgressBar = row && row->skillbuff_slider > 0;
        const bool isFirstInGroup = inflicter != buff.srcIndex;
        if (!hasProgressBar || !isFirstInGroup) continue;
        inflicter = buff.srcIndex;
        model = {.mBuffId = buff.buffId, .mEndTime = buff.endTime};
    }
    return model;
}

void OpenModeWindow(UIManager& windows, int32_t index, const HudModels& models) {
    const ModeWindow* window = FindModeWindow(index);
    if (!window || window->opens == ModeWindow::Opens::ByScript) return;
    ScriptValues args;
    if (window->arguments == ModeWindow::Arguments::Players) args.emplace_back(models.players);
    if (window->arguments == ModeWindow::Arguments::Clock) args.emplace_back(models.time);
    windows.ShowWindow(window->name, window->opens == ModeWindow::Opens::Animated, args);
}

}  // namespace

HudModels IngameWindowSerializer::IngameModelSerialize() {
    auto& cached = Runtime::State<CachedModels>();
    // Drop the models of a battle that has ended.
    if (!cached.battle) cached = {};
    const GameEntity* player = LocalPlayer();
    SceneInfoComponent* scene = GetSceneInfo();
    if (!player || !scene) return {};
    if (cached.models) return cached.models;

    const auto index = static_cast<int32_t>(player->Index());
    const auto* actor = player->GetComponent<ActorDataComponent>();
    const int32_t camp = actor ? actor->Camp : 0;
    cached.battle = scene;
    cached.models = {.time = std::make_shared<TimeInfoModel>(ClockOf(*scene)),
                     .score = std::make_shared<ScoreModel>(ScoresOf(*scene, index, camp)),
                     .players = PlayersOf(*scene, index, camp),
                     .weapon = std::make_shared<WeaponModel>(TimedBuffOf(*player))};
    return cached.models;
}

void IngameWindowSerializer::InitSendPingFunction(const ScriptFunction& function) {
    Runtime::State<Scripts>().m_SnedPingToServer = function;
}

void IngameWindowSerializer::ShowIngameWindow(int32_t rankScore) {
    BattleValues().playerRankScore = rankScore;
    const HudModels models = IngameModelSerialize();
    auto* windows = Manager::Get<UIManager>();
    const Ref<SceneInfoComponent> scene = GetSceneInfo();
    // If there are models, there is also a battle, so `scene` isn't null.
    if (!models || !AppParams::OpenRender || !windows || !scene->gameModeInfosData) return;

    for (const int32_t index : ValuesOf(scene->gameModeInfosData->loadPrefabIndex))
        OpenModeWindow(*windows, index, models);

    // Create these windows hidden. They open when the player dies. In some modes, dead players may change their weapon.
    windows->CreateWindow("IngamePVERebirthWindow");
    // Check `scene` again, because the code of the new window may have ended the battle.
    const bool canChangeWeapon = scene && scene->ChangeWeapon();
    if (canChangeWeapon) windows->CreateWindow("ChangeWeaponWindow", {ChangeWeaponSerialize()});
}

void IngameWindowSerializer::ShowIngamePointSelectWindow(int32_t rankScore) {
    BattleValues().playerRankScore = rankScore;
    const SceneInfoComponent* scene = GetSceneInfo();
    auto* windows = Manager::Get<UIManager>();
    if (!scene || !windows) return;
    const bool canChoosePoint = _checkSceneStatus();
    if (!canChoosePoint) return ShowIngameWindow(rankScore);

    std::vector<SelectorData> selectors;
    SelectorData local;
    for (const auto& actor : scene->GetActorNormalInfoList()) {
        selectors.push_back({actor.index, actor.camp, actor.name});
        if (actor.playerId == GetFightGame()->localPlayerId) local = selectors.back();
    }
    windows->ShowWindow("IngamePointSelectWindow", /*auto_animation=*/true,
                        {std::make_shared<PointSelectorModel>(local.playerIndex, local.camp, selectors)});
}

bool IngameWindowSerializer::_checkSceneStatus() {
    return !IsReconnect() || GetSceneInfo()->GetSceneStatus() <= PbProtocol::ESceneStatus_SelectAreaLock;
}

std::shared_ptr<ChangeWeaponModel> IngameWindowSerializer::ChangeWeaponSerialize() {
    const SceneInfoComponent& scene = *GetSceneInfo();
    const auto* ammunition = GetPlayerComponent<WeaponReloadComponent>();
    const int32_t skin = ammunition ? ammunition->GetSkinIdByFlag(PbProtocol::EPlayerUseWeaponFlag_Main) : 0;
    return std::make_shared<ChangeWeaponModel>(skin, scene.weaponItems, scene.weaponLevel);
}

SCRIPT_CLASS(IngameWindowSerializer) {
    exports.Function<[] {
        const HudModels models = IngameWindowSerializer::IngameModelSerialize();
        return std::tuple(models.time, models.score, models.players, models.weapon);
    }>("IngameModelSerialize");
    exports.Function<&IngameWindowSerializer::InitSendPingFunction>();
    exports.Function<&IngameWindowSerializer::ShowIngameWindow>();
    exports.Function<&IngameWindowSerializer::ShowIngamePointSelectWindow>();
    // Scripts can also read and replace the function that `InitSendPingFunction` has stored.
    exports.GameStateProperty<&IngameWindowSerializer::Scripts::m_SnedPingToServer>();
}

SCRIPT_CLASS(TimeInfoModel) {
    exports.Function<&TimeInfoModel::SetSceneStart>();
}

}  // namespace Quillory
