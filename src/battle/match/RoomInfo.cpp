#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/TimeManager.h"
#include "battle/actors/skins/ActorSkins.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/ServerTimes.h"
#include "core/lua/LuaManager.h"
#include "core/managers/Manager.h"
#include "core/strings/ParseNumber.h"
#include "engine/math/Random.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/ProfileManager.h"
#include "protocol/profile/TableValues.h"
#include "render/paint/SplatManager.h"

namespace Quillory {

// The part of `SceneInfoComponent` that reads the room's data.

namespace {

/// The weapon that paints with ink. In battles without it, ink is disabled.
constexpr int32_t kInkWeapon = 25;
/// Number of bullets to create in advance for each actor.
constexpr int32_t kBulletsOfAnActor = 10;

template <class T>
void AddOnce(std::vector<T>& list, const T& value) {
    if (std::ranges::find(list, value) == list.end()) list.push_back(value);
}

/// Returns whether the actor is a player or a bot. The room also contains actors of other types, such as items.
bool IsPlayerOrBot(const PbProtocol::ActorInfo& actor) {
    return actor.actorBaseData && actor.actorBaseData->actorType == PbProtocol::EActorType_Role;
}

std::string MatchLabel(const PbProtocol::Battle2CRoomInfoNotify& room) {
    const std::string label = room.newSyncMode ? "对局性质2.0:" : "对局性质1.0:";
    if (room.matchTagFlag & PbProtocol::EMatchTagFlag_WarmMatch) return label + "温暖局";
    if (room.matchTagFlag & PbProtocol::EMatchTagFlag_NewPlayer) return "新手局";
    if (room.matchTagFlag & PbProtocol::EMatchTagFlag_TeamMatch) return label + "组队开黑    ";
    if (room.matchTagFlag & PbProtocol::EMatchTagFlag_SoloMatch) return label + "散人匹配    ";
    return label;
}

/// Returns how many battles the player has played in this mode, according to the scripts.
std::optional<double> RoundsPlayed(int32_t mode) {
    auto* scripts = Manager::Get<LuaManager>();
    try {
        if (scripts) return scripts->InvokeLuaFunction<std::optional<double>>("BattleDataGetBattleModelRound", mode);
    } catch (const std::exception& error) {
        Debug::LogException(error, "BattleDataGetBattleModelRound");
    }
    return std::nullopt;
}

/// Parses a number from the table row of a monster mode level. If `field` isn't a number, logs an error and returns an
/// empty value.
std::optional<int32_t> NumberOfLevel(const PbProtocol::PveInfoData& level, std::string_view field) {
    const auto number = ParseInteger<int32_t>(field);
    if (!number) Debug::LogError("PveInfo {0}: \"{1}\" isn't a number", level.tblId, field);
    return number;
}

/// Adds the bot's behaviour tree to the resources to load, and its level to the developers' overlay.
void AddBot(SceneInfoComponent& scene, const PbProtocol::ActorBaseData& bot) {
    const auto* row = Tables().GetAIInfosDataByID(bot.agentId);
    if (!row) return;
    scene.AIBTRootList.push_back(row->btroot);
    scene.AIInfo[bot.camp].push_back(Format(bot.camp == 1 ? "ai等级: {0} \n" : "ai等级:{0} \n", row->level));
}

/// Adds the actor's model and skins to the resources to load.
void AddModel(SceneInfoComponent& scene, const PbProtocol::ActorInfo& actor, const PbProtocol::ActorBaseData& base) {
    ActorLoadInfo load{.actorItemId = base.actorItemId, .playerIndex = actor.index, .camp = base.camp};
    if (const auto* row = Tables().GetActorInfosDataByID(base.actorItemId)) {
        std::vector<int32_t> skins;
        for (const auto& item : actor.equipSkin) skins.push_back(item.itemId);
        GetFinalSkinData(load.skin, skins, *row, /*isAddHeadDecoration=*/true);
    }
    scene._actorList.push_back(std::move(load));
}

/// Adds an actor's skill to the resources to load. `actorIndex` is the actor's index in `_actorList`, or null if the
/// list doesn't contain the actor.
void AddSkill(SceneInfoComponent& scene, int32_t skillId, std::optional<int32_t> actorIndex) {
    const auto* skill = skillId != 0 ? Tables().GetSkillInfosDataByID(skillId) : nullptr;
    if (!skill) return;
    AddOnce(scene._skillList, skillId);
    if (skill->skill_actionid == 0) return;
    ++scene._skillActonIdDic[skillId][skill->skill_actionid];
    if (actorIndex) scene._skillActorIdList[skill->skill_actionid].push_back(*actorIndex);
}

/// Adds an actor's weapon to the resources to load: its bullets, actions and muzzle effect.
void AddWeapon(SceneInfoComponent& scene, const PbProtocol::WeaponSkinData& skin) {
    scene._bulletList[skin.bullet_model] += kBulletsOfAnActor;
    if (const auto* weapon = Tables().GetWeaponInfosDataByID(skin.weaponDataId)) {
        for (const int32_t action :
             {weapon->templateId, weapon->templateId2, weapon->templateId3, weapon->templateId4}) {
            if (action != 0) AddOnce(scene._weaponActionIdList, action);
        }
    }
    if (!skin.muzzle_efx.empty()) AddOnce(scene._weaponEffectList, skin.muzzle_efx);
}

}  // namespace

void SceneInfoComponent::OnBattle2CRoomInfoNotify(const RoomInfo& roomInfo) {
    // Discard the data of a room that the player never entered.
    if (running) ResetComponent(*this);
    if (!FindRows(roomInfo.sceneTblId)) return;
    InitSceneInfo();
    LoadDataFromInfo(roomInfo);
}

// Looks up the table rows of the scene, its game mode and the mode's rules. Returns false if the scene or mode is
// unknown.
bool SceneInfoComponent::FindRows(int32_t sceneTblId) {
    sceneInfosData = Tables().GetSceneInfosDataByID(sceneTblId);
    if (!sceneInfosData) {
        Debug::LogError("sceneInfo == null :{0}", sceneTblId);
        return false;
    }
    gameModeInfosData = Tables().GetGameModeInfosDataByID(sceneInfosData->game_mode_id);
    if (!gameModeInfosData) {
        Debug::LogError("not find game mode id: {0}", sceneInfosData->game_mode_id);
        return false;
    }
    for (const int32_t id : ValuesOf(gameModeInfosData->game_rules)) {
        const auto* rule = Tables().GetGameRuleInfoDataByID(id);
        if (!rule) {
            Debug::LogError("Can't Find RuleInfoData {0} in GameRuleInfo table", id);
            continue;
        }
        // If a mode has several rules of the same type, the last one is valid. Only for revivals, it is the first one.
        mRules[rule->rule_emum_id] = rule;
        if (!mReviveRule && rule->rule_emum_id == PbProtocol::EGRT_Revive) mReviveRule = rule;
    }
    return true;
}

// Reads the settings of the game mode from its row.
void SceneInfoComponent::InitSceneInfo() {
    const PbProtocol::GameModeInfosData& mode = *gameModeInfosData;
    // Despite its name, this column contains the mode's `EGameModeType`.
    gameModeId = mode.score_type;
    const bool inTeams = gameModeId == PbProtocol::EGameModeType_BattleRoyaleMulti ||
                         gameModeId == PbProtocol::EGameModeType_CowBoyMulti;
    isTwoPlayerMode = inTeams && mode.campcnt > 0 && mode.player_num / mode.campcnt == 2;
    // Show hints until the player has played this mode a few times.
    const auto rounds = RoundsPlayed(gameModeId);
    openGuideTips = rounds && *rounds <= mode.open_guide_tips_round;

    // The first condition with a score defines how the match is won: a camp must reach the score, or also hold it for
    // some time.
    if (mode.gameover_cond) {
        for (const auto& condition : mode.gameover_cond->vector3_list) {
            const int32_t type = condition.x, targetScore = condition.y, secondsToHold = condition.z;
            const bool mustHold = type == PbProtocol::EBattleOverType_ScoreHoldTime;
            if (type != PbProtocol::EBattleOverType_ScoreValue && !mustHold) continue;
            score = targetScore;
            if (mustHold) rushtime = secondsToHold;
            break;
        }
    }
    // Also tell the code that has no access to this component.
    SetGameModelId(gameModeId);
}

// Reads the data that the server has sent about the room, and lists the resources to load for the battle.
void SceneInfoComponent::LoadDataFromInfo(const RoomInfo& room) {
    ClearCampBattleInfo();
    roomID = room.sceneId;
    running = true;
    sceneId = room.sceneTblId;
    roundBeginTime = BoundedTime(room.roundBeginTime);
    roundOverTime = BoundedTime(room.roundOverTime);
    // How far the room's clock is ahead of ours.
    deltaTime = static_cast<int32_t>(BoundedTime(room.curMs) - TimeManager::GetServerTime());
    selfCamp = room.camp;
    for (const auto& info : room.actorBattleInfos) AddActorBattleInfo(info);
    CheckFirstBlood(room);
    LoadActorList(room);
    LoadWeaponList(room);
    if (ChangeWeapon() || gameModeId == PbProtocol::EGameModeType_PVE) {
        LoadOwnerWeaponList(room);
        InitCurPveId(room.pveCurId);
    }
    // In the new sync mode, the client simulates the player's movement, and the server corrects it.
    SetNewSyncMode(room.newSyncMode);
}

void SceneInfoComponent::CheckFirstBlood(const RoomInfo& room) {
    for (const auto& info : room.actorBattleInfos) isFirstBlood &= info.killCount <= 0;
}

// Lists the room's players and bots, and adds their models and behaviour trees to the resources to load.
void SceneInfoComponent::LoadActorList(const RoomInfo& room) {
    // The type of match, which is only shown to developers.
    matchTagFlag = MatchLabel(room);
    const int64_t localPlayerId = need(GetFightGame(), "battle owner").localPlayerId;
    for (const auto& actor : room.actorInfoList) {
        if (!actor.actorBaseData) Debug::LogError("Actor {0} of the room has no actorBaseData", actor.index);
        if (!IsPlayerOrBot(actor)) continue;
        const PbProtocol::ActorBaseData& base = *actor.actorBaseData.Get();
        const bool isBot = base.id == 0;
        if (isBot) AddBot(*this, base);
        AddModel(*this, actor, base);

        const bool isTeammate = base.camp == selfCamp && base.id != localPlayerId;
        if (isTwoPlayerMode && isTeammate) friendPlayerIndex = actor.index;
        mActorNormalInfoList.push_back({.index = actor.index,
                                        .camp = base.camp,
                                        .name = base.actorName,
                                        .playerId = base.id,
                                        .weaponSkinId = actor.equipData ? actor.equipData->weaponSkinId : 0});
        // In a battle royale, players can follow a teammate to a landing area. At first, they follow nobody.
        _followIndexDict[actor.index] = 0;
    }
}

// Adds the actors' skills and weapons to the resources to load. Disables ink if nobody has the weapon that paints.
void SceneInfoComponent::LoadWeaponList(const RoomInfo& room) {
    bool hasInkWeapon = false;
    // `_actorList` only contains players and bots, in the same order as the room's list.
    int32_t nextIndexInActorList = 0;
    for (const auto& actor : room.actorInfoList) {
        std::optional<int32_t> indexInActorList;
        if (IsPlayerOrBot(actor)) indexInActorList = nextIndexInActorList++;
        if (!actor.equipData) {
            if (indexInActorList) Debug::LogError("Actor {0} of the room has no equipData", actor.index);
            continue;
        }

        // Also load the skills of actors that aren't in `_actorList`, such as monsters.
        AddSkill(*this, actor.equipData->skillId, indexInActorList);
        if (const auto* skin = Tables().GetWeaponSkinDataByID(actor.equipData->weaponSkinId)) {
            AddWeapon(*this, *skin);
            if (skin->weaponDataId == kInkWeapon) hasInkWeapon = true;
        }
    }
    SplatManager::ForceDisable() = !hasInkWeapon;
}

// Adds the weapon that the local player holds at the start to those that the player can choose.
static void AddHeldWeapon(SceneInfoComponent& info, const PbProtocol::Battle2CRoomInfoNotify& room) {
    const int64_t localPlayerId = GetFightGame()->localPlayerId;
    for (const auto& actor : room.actorInfoList) {
        if (!actor.actorBaseData || actor.actorBaseData->id != localPlayerId || !actor.equipData) continue;
        const PbProtocol::ActorEquipWeaponData& equipment = *actor.equipData.Get();
        const auto* skin = Tables().GetWeaponSkinDataByID(equipment.weaponSkinId);
        if (!skin || info.weaponItems.contains(skin->weaponDataId)) continue;
        info.weaponItems[skin->weaponDataId] = {equipment.weaponSkinId};
        info.weaponLevel[skin->weaponDataId] = {.weaponId = skin->weaponDataId,
                                                .weaponSkinId = equipment.weaponSkinId,
                                                .level = equipment.weaponLevel,
                                                .starLv = equipment.weaponStarLv};
    }
}

// Lists the weapons that the local player can choose during the battle. `weaponItems` contains the skins of each
// weapon, `weaponLevel` its current skin and level.
void SceneInfoComponent::LoadOwnerWeaponList(const RoomInfo& room) {
    for (const auto& owned : room.weaponDataList) {
        // Leave out weapons that can only be used a limited number of times.
        if (owned.useCount >= 1) continue;
        weaponLevel.try_emplace(owned.weaponId, ActorWeaponInfo{.weaponId = owned.weaponId,
                                                                .weaponSkinId = owned.curWeaponSkinId,
                                                                .level = owned.level,
                                                                .starLv = owned.starLv});
        std::ranges::copy(owned.weaponSkinIds, std::back_inserter(weaponItems[owned.weaponId]));
    }
    // In these modes, ink only depends on the local player's weapons, not on those that the actors hold at the start.
    SplatManager::ForceDisable() = !weaponItems.contains(kInkWeapon);
    AddHeldWeapon(*this, room);
}

// Each string of the column is a list of monster IDs, such as "6001|6010". Chooses one of these lists at random.
static void ChooseMonsters(SceneInfoComponent& info, const PbProtocol::PveInfoData& level) {
    const auto monsterLists = ValuesOf(level.monster_id_array);
    if (monsterLists.empty()) return Debug::LogError("PveInfo {0} has no monster_id_array", info.CurPveId());
    const int32_t chosen = Random::Range(0, static_cast<int32_t>(monsterLists.size()));
    for (const auto field : SplitFields(monsterLists[chosen], '|')) {
        if (const auto id = NumberOfLevel(level, field)) info.CurrentLevelMonsterIdList.push_back(*id);
    }
}

// The column contains two strings. The fifth field of the first string is the number of copies to preload for each
// item. The second string contains pairs, whose first field is the ID of an item. The client doesn't use the other
// fields.
static void ListItems(SceneInfoComponent& info, const PbProtocol::PveInfoData& level) {
    const auto drops = ValuesOf(level.scene_entity_drop_config);
    if (drops.size() != 2) return;
    constexpr size_t kItemCount = 4, kFieldsPerItem = 2;
    const auto settings = SplitFields(drops[0], '|');
    info.CurrentLevelMaxSceneItemCount =
        NumberOfLevel(level, settings.size() > kItemCount ? settings[kItemCount] : "").value_or(0);
    const auto items = SplitFields(drops[1], '|');
    // Ignore an incomplete pair at the end.
    for (size_t i = 0; i + 1 < items.size(); i += kFieldsPerItem) {
        if (const auto id = NumberOfLevel(level, items[i])) info.CurrentLevelSceneItemIdList.push_back(*id);
    }
}

// In the monster mode, `pveId` is the level. Lists the monsters and items of this level.
void SceneInfoComponent::InitCurPveId(int32_t pveId) {
    curPveId = pveId;
    const auto* level = Tables().GetPveInfoDataByID(pveId);
    if (!level) return;
    ChooseMonsters(*this, *level);
    std::ranges::copy(ValuesOf(level->elite_id_array), std::back_inserter(CurrentLevelEliteIdList));
    std::ranges::copy(ValuesOf(level->boss_id_array), std::back_inserter(CurrentLevelBossIdList));
    ListItems(*this, *level);
}

}  // namespace Quillory
