#include "battle/actors/life/ActorRecords.h"

#include "battle/AISwitchComponent.h"
#include "battle/BattleHelpers.h"
#include "battle/actors/life/PreCreateActorComponent.h"
#include "battle/actors/life/SceneResetActorNotifyEvent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/movement/TransformComponent.h"
#include "engine/physics/Collider.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Layers.h"

namespace Quillory {

using namespace PbProtocol;

class ActorRecordsTest : public ActorTest {
protected:
    size_t CampSize(int32_t camp) { return GetSceneInfo()->m_kCampActorEntityMap[camp].size(); }
    bool AreBotsEnabled() { return battle->aIModule().GetSingleEntity().aiSwtichComponent()->Switch; }
};

TEST_F(ActorRecordsTest, CreatesActorsOnlyFromSceneStatus7AndWithBaseData) {
    Enter();
    Send({Record(2, kHero, 1)}, false, 6);
    EXPECT_EQ(GetSceneInfo()->GetSceneStatus(), 6);
    ActorInfo moved = Record(3, kHero, 1), bare = Record(5, kHero, 1);
    moved.parseType = EActorInfoParseType_Position;
    bare.posData.Clear();
    bare.actorStatus.Clear();
    Send({moved, {.index = 4}, bare, Record(6, kHero, 1)}, false, 7);
    EXPECT_FALSE(Find(2) || Find(3) || Find(4));
    ASSERT_TRUE(Find(5) && Find(6));
    EXPECT_EQ(Find(5)->actorDataComponent()->curHp, 100);
}

TEST_F(ActorRecordsTest, AppliesOnlyNamedSections) {
    Enter();
    const GameEntity& hero = Spawn(2, kHero, 1);
    ActorInfo update = Record(2, kHero, 2);
    update.parseType = EActorInfoParseType_Property;
    update.posData->pos->x = 900;
    update.actorStatus->status = EActorStatus_Dead;
    update.propertyData[0].now = 40;
    Send({update});
    EXPECT_EQ(std::tuple(hero.actorDataComponent()->curHp, hero.actorDataComponent()->Camp, hero.CanbeHurt()),
              std::tuple(40, 1, true));
    EXPECT_EQ(hero.transformComponent()->GetPosition().x, 2);
}

TEST_F(ActorRecordsTest, PlacesActorsOnGroundButNotOnThemselves) {
    Enter();
    SceneObject& floor = SceneObject::Create("Floor");
    floor.SetLayer(Layers::NameToLayer("Ground"));
    floor.AddComponent<BoxCollider>().SetBox({0, -2, 0}, {100, 1, 100});
    ActorInfo barrel = Record(3, kBarrel, 0);
    barrel.posData->dir.Make() = {100, 171, 100, 171};
    Send({barrel});
    const TransformComponent& transform = *Find(3)->transformComponent();
    transform.GetRoot()->Object().SetLayer(Layers::NameToLayer("Player_Collision"));
    Send({barrel});
    EXPECT_LT(Distance(transform.GetPosition(), {3, -1.5f, 0}), 0.01f);
    EXPECT_LT(Distance(transform.GetForward(), Vector3::Right()), 0.02f);
}

TEST_F(ActorRecordsTest, CompletesAnnouncedActor) {
    Enter(EGameModeType_BattleRoyale);
    const auto& events = Watch(Quillory_ECS_UI_BattleRoyalePreCreate);
    Battle2CPreCreateActorInfoNotify notice{.createTimeList = {500, 600}};
    notice.actorInfoList = {{.index = 1}, Record(2, kHero, 1), Record(3, kHero, 1)};
    Receive(MSGID_BATTLE2C_PRECREATEACTORINFO_NOTIFY, notice);
    Step(2);
    const EntityRef announced = Find(2);
    ASSERT_TRUE(announced && !Find(1) && !Find(3));
    EXPECT_FALSE(announced->actorDataComponent());
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(std::tuple(events[0].iParam, events[0].lParam, events[0].position.x), std::tuple(2, 600, 2.0f));

    EXPECT_EQ(announced, &Spawn(2, kHero, 1));
    EXPECT_FALSE(announced->preCreateActorComponent());
    EXPECT_TRUE(announced->renderTransformComponent()->actorModel);
    EXPECT_EQ(CampSize(1), 1u);
}

TEST_F(ActorRecordsTest, ReconnectKeepsOnlyActorsThatAreSentAgain) {
    Enter();
    const EntityRef player = &SpawnPlayer(1), stays = &Spawn(2, kHero, 1), goes = &Spawn(3, kHero, 1);
    const Ref<SceneObject> body = stays->renderTransformComponent()->actorModel;
    battle->OnEnterFight({});
    Send({Record(1, kHero, 2, kPlayerId)});
    Step(3);
    EXPECT_TRUE(goes);
    Send({Record(2, kHero, 1), Record(4, kHero, 1)}, true);
    Step();
    EXPECT_TRUE(player && stays && !goes && Find(4));
    EXPECT_EQ(stays->renderTransformComponent()->actorModel, body);
    EXPECT_EQ(stays->renderTransformComponent()->root->Object().GetComponentsInChildren<SkinnedMeshRenderer>().size(),
              1u);
    EXPECT_EQ(CampSize(2), 1u);
    EXPECT_FALSE(battle->world().GetSingleEntity().actorGroupComponent()->actors.contains(3));
}

TEST_F(ActorRecordsTest, FillsAndClearsTemporarySkill) {
    SkillInfos rows{.infos = {{.tblId = 7}, {.tblId = 8}}};
    rows.infos[0].skill_slot_type = rows.infos[1].skill_slot_type = ESkillSlotType_Temp;
    AddTable(rows);
    Enter();
    const SkillComponent& skills = *Spawn(2, kHero, 1).skillComponent();
    for (const auto& [skill, uses, held] : {std::tuple{7, 1, 7}, {8, 0, 7}, {99, 1, 7}, {8, 2, 8}, {8, 0, 0}}) {
        Send({{.index = 2,
               .parseType = EActorInfoParseType_Skill,
               .skillInfos = {{.skillId = skill, .curUseCnt = uses}}}});
        EXPECT_EQ(skills.GetCurrentSkillId(ESkillSlotType_Temp), held);
    }
}

TEST_F(ActorRecordsTest, BossHoldsBotsOnlyInItsOwnBattle) {
    Enter(EGameModeType_PVE);
    const auto& events = Watch(Quillory_ECS_UI_PVE2BossBorn);
    Spawn(9, kBoss, 0);
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].ulParam, 9u);
    Step(40);
    EXPECT_FALSE(AreBotsEnabled());
    Step(8);
    EXPECT_TRUE(AreBotsEnabled());

    Spawn(10, kBoss, 0);
    Enter();
    Step(60);
    EXPECT_FALSE(AreBotsEnabled());
}

TEST_F(ActorRecordsTest, ResetIsOnlyLogged) {
    Enter();
    const GameEntity& player = SpawnPlayer();
    Battle2CResetActorNotify reset{.playerIndex = 2};
    reset.posData.Make().pos.Make().x = 700;
    reset.propertyData.Make() = {.propertyType = PROPERTY_DATA_TYPE_SPEED, .now = 50};
    Receive(MSGID_BATTLE2C_RESETACTOR_NOTIFY, reset);
    reset.playerIndex = 1;
    Receive(MSGID_BATTLE2C_RESETACTOR_NOTIFY, reset);
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"[ActorReset]Reset ActorNotifyEvent  weaponSkinId:0 weaponStarLv: "
                                                     "0 skillId: 0 SceneId: 1 ActiveActionID: ESAT_Normal"});
    EXPECT_EQ(player.transformComponent()->GetPosition().x, 1);

    SceneResetActorNotifyEvent::handlePosition(player, *reset.posData);
    SceneResetActorNotifyEvent::handleProperty(player, *reset.propertyData);
    EXPECT_EQ(player.transformComponent()->GetPosition().x, 7);
    EXPECT_EQ(player.actorDataComponent()->GetNowProperty(PROPERTY_DATA_TYPE_SPEED), 500);
}

}  // namespace Quillory
