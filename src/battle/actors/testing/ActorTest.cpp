#include "battle/actors/testing/ActorTest.h"

#include "battle/effects/EffectLevelManager.h"
#include "battle/match/SceneInfoComponent.h"
#include "engine/base/Format.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

constexpr const char* kLogicTemplate =
    R"({"layer": "Player_NoCollision", "Rigidbody": {"kinematic": true, "useGravity": false},
    "CapsuleCollider": {"center": [0, 1, 0], "radius": 0.5, "height": 2}, "children": [{"name": "Middle", "position": [0, 1, 0]}]})";

constexpr const char* kControllerText = R"({
    "parameters": {"AxisX": "float", "AxisZ": "float", "MoveScale": "float", "Jump": "int", "IdleRest": "int",
                   "Dead": "int", "Grenade": "int", "Hurt1": "trigger", "Hurt2": "trigger"},
    "layers": {"Base": {"states": {"idle": {}, "jump03": {}}}, "Arms": {"states": {"NoAnimation": {}, "atk": {}}},
               "Face": {"states": {"NoAnimation": {}}}}})";

constexpr const char* kBodyTemplate =
    R"({"layer": "Player_Light", "Animator": {"controller": "Test/Moves"}, "children": [
    {"name": "Back"},
    {"name": "Skin", "layer": "Player_Light", "SkinnedMeshRenderer": {"mesh": "Builtin/Box", "materials": ["Test/Cloth"]}}]})";

std::string BoardNamed(const std::string& name) {
    return R"({"name": ")" + name + R"(", "MeshRenderer": {"mesh": "Builtin/Quad"},
               "BillboardAtlas": {"_atlasTiling": [0.25, 0.5], "_atlasOffset": [0.5, 0]}})";
}

std::string InfoBoard() {
    return R"({"name": "Info", "position": [0, 2, 0], "children": [{"name": "Board", "PlayerInfoRotation": {}, "children": [
        {"name": "Name", "SceneText": {}}, {"name": "Score", "SceneText": {}}, )" +
           BoardNamed("Back") + "," + BoardNamed("Icon") + R"(, {"name": "Bars", "children": [)" +
           BoardNamed("Friend") + "," + BoardNamed("Enemy") + "," + BoardNamed("Shield") + "," + BoardNamed("Trail") +
           "]}]}]}";
}

constexpr const char* kBarFields = R"("_background": "Info/Board/Back", "_hpInfo": "Info/Board/Bars",
    "_hpBar": "Info/Board/Bars/Friend", "_bloodUpdate": "Info/Board/Bars/Friend",
    "_enemyBar": "Info/Board/Bars/Enemy", "_enemyBloodUpdate": "Info/Board/Bars/Enemy")";

std::string ShellTemplate() {
    return R"({"PVEActorView": {"_shadow": "Shadow"}, "ActorView": {)" + std::string(kBarFields) + R"(,
        "_playerInfoRoot": "Info", "_playerInfoRootRotation": "Info/Board", "_shadow": "Shadow", "_playerName": "Info/Board/Name",
        "_spBar": "Info/Board/Bars/Shield", "_spUpdate": "Info/Board/Bars/Shield",
        "_damageBar": "Info/Board/Bars/Trail", "_damageUpdate": "Info/Board/Bars/Trail",
        "_EnergyNum": "Info/Board/Score", "_energyBgAtlas": "Info/Board/Icon", "enemeyHideInfoTmps": ["Info/Board/Name"],
        "myColor": "#0000ff", "otherColor": "#ff0000", "emojiInfoRoot": "Emoji", "_emojiImage": "Emoji",
        "m_hurtMusicIdList": [1], "boneName": "Back", "skillBones": ["ModelNode", "Shadow", "Emoji"]},
        "children": [{"name": "ModelNode"}, {"name": "Shadow"},
            {"name": "Emoji", "active": false, "MeshRenderer": {"mesh": "Builtin/Quad"}, "BattleEmojiAtlas": {}}, )" +
           InfoBoard() + "]}";
}

std::string ThingTemplate() {
    return R"({"ItemView": {)" + std::string(kBarFields) + R"(, "_hpInfoRotation": "Info/Board", "isShowHp": true,
        "isEnemyHideInfoPermanent": false}, "children": [{"name": "ModelNode", "Animator": {"controller": "Test/Moves"}}, )" +
           InfoBoard() + "]}";
}

}  // namespace

ActorTest::ActorTest() {
    for (const auto& [id, type] : {std::pair{kHero, EActorType_Role},
                                   {kImp, EActorType_Monster},
                                   {kBarrel, EActorType_SceneInteractionItem},
                                   {kDrone, EActorType_SubController},
                                   {kBoss, EActorType_Boss}}) {
        ActorInfosData& row = actorRows.infos.Add();
        row.tblId = id;
        row.actor_type = type;
        row.model_path = "Test/Logic";
        row.renderModel_path = id == kBarrel ? "Test/Thing" : "Test/Shell";
        row.actor_model_path = "Test/Body";
        row.model_path_lobby = "Test/Stand";
        row.avatarId = "Hero";
        row.physic_mass = 50;
        if (id != kHero && id != kImp) continue;
        row.templateId = kAppear;
        row.templateId2 = kFall;
        row.templateId3 = kVanish;
    }
    for (const int32_t action : {kAppear, kFall})
        DefineAs(action, R"({"class": "KeepRunningNode", "durationTime": 600000})");
    DefineAs(kVanish, R"({"class": "DestroyEntityOnEndNode", "durationTime": 300})");

    SceneInfos scenes;
    GameModeInfos modes;
    for (int32_t mode = 1; mode <= 11; ++mode) {
        scenes.infos.Add() = {.tblId = mode, .scene_path = "Harbour", .game_mode_id = mode};
        modes.infos.Add() = {.tblId = mode, .score_type = mode};
    }
    modes.infos[EGameModeType_FootBall - 1].game_rules.Make().values = {1};
    AddTable(scenes);
    AddTable(modes);
    AddTable(GameRuleInfo{.infos = {{.tblId = 1, .rule_emum_id = EGRT_Revive, .param2 = 9}}});
    AddTable(ItemInfos{.infos = {{.tblId = kHero, .item_id = kHero}}});
    EffectType always{.infos = {{.tblId = 1}}};
    always.infos[0].lowQuality.Make().values = {1, 1, 1000, 0};
    AddTable(always);
    AddTable(EffectLevel{.infos = {{.tblId = 1, .effectName = "Test/Spark", .typeId = 1}}});

    content.Bundle("actors.vessand")
        .Add("Test/Logic", "template", kLogicTemplate)
        .Add("Test/Shell", "template", ShellTemplate())
        .Add("Test/Thing", "template", ThingTemplate())
        .Add("Test/Body", "template", kBodyTemplate)
        .Add("Test/Stand", "template", "{}")
        .Add("Test/Moves", "controller", kControllerText)
        .Add("Test/Cloth", "material", R"({"shader": "Quillory/Lit"})");
}

void ActorTest::Enter(int32_t mode) {
    if (!battle) {
        AddTable(actorRows);
        Begin();
        Manager::RegisterManager<EffectLevelManager>("effects");
        Manager::Init("effects");
    }
    battle->DestoryAll();
    battle->localPlayerId = kPlayerId;
    battle->OnEnterFight({.sceneId = 77, .sceneTblId = mode, .camp = kOwnCamp, .newSyncMode = true});
    battle->StartUp();
    // Skip the opening sequence, which would pause the battle.
    battle->world().GetSingleEntity().RemoveComponent<InitBattleComponent>();
}

ActorInfo ActorTest::Record(int32_t index, int32_t row, int32_t camp, int64_t playerId) const {
    const auto known = std::ranges::find(actorRows.infos, row, &ActorInfosData::tblId);
    ActorInfo info{.index = index};
    info.actorBaseData.Make() = {.camp = camp,
                                 .actorTblId = row,
                                 .actorName = Format("Actor {0}", index),
                                 .actorItemId = row,
                                 .actorType = known == actorRows.infos.end() ? EActorType_Role : known->actor_type,
                                 .id = playerId};
    info.posData.Make().pos.Make().x = index * 100;
    info.actorStatus.Make().status = EActorStatus_Normal;
    info.propertyData.Add() = {.propertyType = PROPERTY_DATA_TYPE_HP, .now = 100, .maxValue = 100};
    return info;
}

void ActorTest::Send(const std::vector<ActorInfo>& records, bool isEnterRoom, int32_t sceneStatus) {
    Battle2CActorInfoNotify message{.sceneStatus = sceneStatus, .isEnterRoom = isEnterRoom};
    for (const ActorInfo& record : records) message.actorInfoList.Add() = record;
    Receive(MSGID_BATTLE2C_ACTORIFNO_NOTIFY, message);
}

GameEntity& ActorTest::Spawn(int32_t index, int32_t row, int32_t camp, int64_t playerId) {
    Send({Record(index, row, camp, playerId)});
    Step();
    return need(Find(index), "spawned actor");
}

void ActorTest::SendStatus(int32_t index, int32_t status) {
    ActorInfo info{.index = index, .parseType = EActorInfoParseType_Status};
    info.actorStatus.Make().status = status;
    Send({info});
}

void ActorTest::SendProperty(int32_t index, int32_t type, int32_t now, int32_t max) {
    ActorInfo info{.index = index, .parseType = EActorInfoParseType_Property};
    info.propertyData.Add() = {.propertyType = type, .now = now, .maxValue = max};
    Send({info});
}

}  // namespace Quillory
