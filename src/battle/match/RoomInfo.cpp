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
constexpr int32_t kBulletsOfAnActor = 10;

template <class T>
void AddOnce(std::vector<T>& list, const T& value) {
    if (std::ranges::find(list, value) == list.end()) list.push_back(value);
}

bool IsRoleOfRoom(const PbProtocol::ActorInfo& actor) {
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

}  // namespace

void SceneInfoComponent::OnBattle2CRoomInfoNotify(const RoomInfo& roomInfo) {
    // Discard the data of a room that the player never entered.
    if (running) ResetComponent(*this);
    if (!FindRows(roomInfo.sceneTblId)) return;
    InitSceneInfo();
    LoadDataFromInfo(roomInfo);
}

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
        mRules[rule->rule_emum_id] = rule;
        if (!mReviveRule && rule->rule_emum_id == PbProtocol::EGRT_Revive) mReviveRule = rule;
    }
    return true;
}

void SceneInfoComponent::InitSceneInfo() {
    const PbProtocol::GameModeInfosData& mode = *gameModeInfosData;
    gameModeId = mode.score_type;
    const bool inTeams = gameModeId == PbProtocol::EGameModeType_BattleRoyaleMulti ||
                         gameModeId == PbProtocol::EGameModeType_CowBoyMulti;
    isTwoPlayerMode = inTeams && mode.campcnt > 0 && mode.player_num / mode.campcnt == 2;
    const auto rounds = RoundsPlayed(gameModeId);
    openGuideTips = rounds && *rounds <= mode.open_guide_tips_round;
    if (mode.gameover_cond) {
        constexpr int32_t kReachScore = 3, kHoldScore = 4;
        for (const auto& condition : mode.gameover_cond->vector3_list) {
            if (condition.x != kReachScore && condition.x != kHoldScore) continue;
            score = condition.y;
            if (condition.x == kHoldScore) rushtime = condition.z;
            break;
        }
    }
    SetGameModelId(gameModeId);
}

void SceneInfoComponent::LoadDataFromInfo(const RoomInfo& room) {
    ClearCampBattleInfo();
    roomID = room.sceneId;
    running = true;
    sceneId = room.sceneTblId;
    roundBeginTime = BoundedTime(room.roundBeginTime);
    roundOverTime = BoundedTime(room.roundOverTime);
    deltaTime = static_cast<int32_t>(BoundedTime(room.curMs) - TimeManager::GetServerTime());
    selfCamp = room.camp;
    for (const auto& info : room.actorBattleInfos) AddActorBattleInfo(info);
    CheckFirstBlood(room);
    LoadActorList(room);
    LoadWeaponList(room);
    LoadOwnerWeaponList(room);
    SetNewSyncMode(room.newSyncMode);
}

void SceneInfoComponent::CheckFirstBlood(const RoomInfo& room) {
    for (const auto& info : room.actorBattleInfos) isFirstBlood &= info.killCount <= 0;
}

void SceneInfoComponent::LoadActorList(const RoomInfo& room) {
    matchTagFlag = MatchLabel(room);
    const int64_t localPlayerId = need(GetFightGame(), "battle owner").localPlayerId;
    for (const auto& actor : room.actorInfoList) {
        if (!actor.actorBaseData) Debug::LogError("Actor {0} of the room has no actorBaseData", actor.index);
        if (!IsRoleOfRoom(actor)) continue;
        const PbProtocol::ActorBaseData& base = *actor.actorBaseData.Get();
        if (const auto* bot = base.id == 0 ? Tables().GetAIInfosDataByID(base.agentId) : nullptr) {
            AIBTRootList.push_back(bot->btroot);
            AIInfo[base.camp].push_back(Format(base.camp == 1 ? "ai等级: {0} \n" : "ai等级:{0} \n", bot->level));
        }

        ActorLoadInfo load{.actorItemId = base.actorItemId, .playerIndex = actor.index, .camp = base.camp};
        if (const auto* row = Tables().GetActorInfosDataByID(base.actorItemId)) {
            std::vector<int32_t> skins;
            for (const auto& item : actor.equipSkin) skins.push_back(item.itemId);
            GetFinalSkinData(load.skin, skins, *row, true);
        }
        _actorList.push_back(std::move(load));

        if (isTwoPlayerMode && base.camp == selfCamp && base.id != localPlayerId) friendPlayerIndex = actor.index;
        mActorNormalInfoList.push_back(
            {actor.index, base.camp, base.actorName, base.id, actor.equipData ? actor.equipData->weaponSkinId : 0});
        _followIndexDict[actor.index] = 0;
    }
}

void SceneInfoComponent::LoadWeaponList(const RoomInfo& room) {
    bool hasInk = false;
    int32_t roles = 0;
    for (const auto& actor : room.actorInfoList) {
        const bool isRole = IsRoleOfRoom(actor);
        roles += isRole;
        if (!actor.equipData) {
            if (isRole) Debug::LogError("Actor {0} of the room has no equipData", actor.index);
            continue;
        }
        const int32_t skillId = actor.equipData->skillId;
        if (const auto* skill = skillId != 0 ? Tables().GetSkillInfosDataByID(skillId) : nullptr) {
            AddOnce(_skillList, skillId);
            if (skill->skill_actionid != 0) {
                ++_skillActonIdDic[skillId][skill->skill_actionid];
                if (isRole) _skillActorIdList[skill->skill_actionid].push_back(roles - 1);
            }
        }

        const auto* skin = Tables().GetWeaponSkinDataByID(actor.equipData->weaponSkinId);
        if (!skin) continue;
        hasInk |= skin->weaponDataId == kInkWeapon;
        _bulletList[skin->bullet_model] += kBulletsOfAnActor;
        if (const auto* weapon = Tables().GetWeaponInfosDataByID(skin->weaponDataId)) {
            for (const int32_t action :
                 {weapon->templateId, weapon->templateId2, weapon->templateId3, weapon->templateId4}) {
                if (action != 0) AddOnce(_weaponActionIdList, action);
            }
        }
        if (!skin->muzzle_efx.empty()) AddOnce(_weaponEffectList, skin->muzzle_efx);
    }
    SplatManager::ForceDisable() = !hasInk;
}

void SceneInfoComponent::LoadOwnerWeaponList(const RoomInfo& room) {
    if (!ChangeWeapon() && gameModeId != PbProtocol::EGameModeType_PVE) return;
    for (const auto& owned : room.weaponDataList) {
        if (owned.useCount >= 1) continue;
        weaponLevel.try_emplace(owned.weaponId,
                                ActorWeaponInfo{owned.weaponId, owned.curWeaponSkinId, owned.level, owned.starLv});
        std::ranges::copy(owned.weaponSkinIds, std::back_inserter(weaponItems[owned.weaponId]));
    }
    SplatManager::ForceDisable() = !weaponItems.contains(kInkWeapon);

    const int64_t localPlayerId = GetFightGame()->localPlayerId;
    for (const auto& actor : room.actorInfoList) {
        if (!actor.actorBaseData || actor.actorBaseData->id != localPlayerId || !actor.equipData) continue;
        const PbProtocol::ActorEquipWeaponData& equipment = *actor.equipData.Get();
        const auto* skin = Tables().GetWeaponSkinDataByID(equipment.weaponSkinId);
        if (!skin || weaponItems.contains(skin->weaponDataId)) continue;
        weaponItems[skin->weaponDataId] = {equipment.weaponSkinId};
        weaponLevel[skin->weaponDataId] = {skin->weaponDataId, equipment.weaponSkinId, equipment.weaponLevel,
                                           equipment.weaponStarLv};
    }
    InitCurPveId(room.pveCurId);
}

void SceneInfoComponent::InitCurPveId(int32_t pveId) {
    curPveId = pveId;
    const auto* level = Tables().GetPveInfoDataByID(pveId);
    if (!level) return;
    if (const auto groups = ValuesOf(level->monster_id_array); groups.empty()) {
        Debug::LogError("PveInfo {0} has no monster_id_array", pveId);
    } else {
        for (const auto field : SplitFields(groups[Random::Range(0, static_cast<int32_t>(groups.size()))], '|')) {
            if (const auto id = NumberOfLevel(*level, field)) CurrentLevelMonsterIdList.push_back(*id);
        }
    }
    std::ranges::copy(ValuesOf(level->elite_id_array), std::back_inserter(CurrentLevelEliteIdList));
    std::ranges::copy(ValuesOf(level->boss_id_array), std::back_inserter(CurrentLevelBossIdList));

    const auto drops = ValuesOf(level->scene_entity_drop_config);
    if (drops.size() != 2) return;
    const auto limits = SplitFields(drops[0], '|');
    CurrentLevelMaxSceneItemCount = NumberOfLevel(*level, limits.size() > 4 ? limits[4] : "").value_or(0);
    const auto items = SplitFields(drops[1], '|');
    for (size_t i = 0; i + 1 < items.size(); i += 2) {
        if (const auto id = NumberOfLevel(*level, items[i])) CurrentLevelSceneItemIdList.push_back(*id);
    }
}

}  // namespace Quillory
