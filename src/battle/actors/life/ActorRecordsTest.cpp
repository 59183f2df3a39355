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

TEST_F(ActorRecordsTest, CreatesActorsOnlyWithBaseDataAndFromShowTimeOn) {
    Enter();
    // The players are still choosing where to land, so there are no actors yet.
    Send({Record(2, kHero, kEnemyCamp)}, /*isEnterRoom=*/false, ESceneStatus_SelectAreaLock);
    EXPECT_EQ(GetSceneInfo()->GetSceneStatus(), ESceneStatus_SelectAreaLock);
    EXPECT_FALSE(Find(2));

    // The first two records can't create an actor: they contain only a position, and nothing at all.
    ActorInfo moved = Record(3, kHero, kEnemyCamp);
    moved.parseType = EActorInfoParseType_Position;
    const ActorInfo empty{.index = 4};
    // The third one can: the position and the status are optional.
    ActorInfo withoutOptionalData = Record(5, kHero, kEnemyCamp);
    withoutOptionalData.posData.Clear();
    withoutOptionalData.actorStatus.Clear();
    Send({moved, empty, withoutOptionalData, Record(6, kHero, kEnemyCamp)}, /*isEnterRoom=*/false,
         ESceneStatus_WaitPlayerShowTime);
    EXPECT_FALSE(Find(2) || Find(3) || Find(4));
    ASSERT_TRUE(Find(5) && Find(6));
    EXPECT_EQ(Find(5)->actorDataComponent()->curHp, 100) << "should have the health from its record";
}

TEST_F(ActorRecordsTest, AppliesOnlyNamedSections) {
    Enter();
    const GameEntity& hero = Spawn(2, kHero, kEnemyCamp);
    ActorInfo update = Record(2, kHero, kOwnCamp);
    update.parseType = EActorInfoParseType_Property;  // Everything else in this record must be ignored.
    update.posData->pos->x = 900;
    update.actorStatus->status = EActorStatus_Dead;
    update.propertyData[0].now = 40;
    Send({update});
    EXPECT_EQ(std::tuple(hero.actorDataComponent()->curHp, hero.actorDataComponent()->Camp, hero.CanbeHurt()),
              std::tuple(40, kEnemyCamp, true));
    EXPECT_EQ(hero.transformComponent()->GetPosition().x, 2) << "should stay where it was created";
}

TEST_F(ActorRecordsTest, PlacesActorsOnGroundButNotOnThemselves) {
    Enter();
    // The surface of the floor is at a height of -1.5.
    SceneObject& floor = SceneObject::Create("Floor");
    floor.SetLayer(Layers::NameToLayer("Ground"));
    floor.AddComponent<BoxCollider>().SetBox({0, -2, 0}, {100, 1, 100});
    // The quaternion (0, 0.71, 0, 0.71), a turn to the right. The server sends (component + 1) * 100.
    ActorInfo barrel = Record(3, kBarrel, kNoCamp);
    barrel.posData->dir.Make() = {100, 171, 100, 171};
    Send({barrel});

    // Now there is a barrel at this position, on a layer that actors can stand on.
    const TransformComponent& transform = *Find(3)->transformComponent();
    transform.GetRoot()->Object().SetLayer(Layers::NameToLayer("Player_Collision"));
    Send({barrel});
    EXPECT_LT(Distance(transform.GetPosition(), {3, -1.5f, 0}), 0.01f) << "should stand on the floor";
    EXPECT_LT(Distance(transform.GetForward(), Vector3::Right()), 0.02f);
}

TEST_F(ActorRecordsTest, AnnouncesActorsWithDataAndTime) {
    Enter(EGameModeType_BattleRoyale);
    const auto& events = Watch(Quillory_ECS_UI_BattleRoyalePreCreate);
    // The first record contains no data, and the last has no time.
    Battle2CPreCreateActorInfoNotify notice{.createTimeList = {500, 600}};
    notice.actorInfoList = {{.index = 1}, Record(2, kHero, kEnemyCamp), Record(3, kHero, kEnemyCamp)};
    Receive(MSGID_BATTLE2C_PRECREATEACTORINFO_NOTIFY, notice);
    Step(2);
    EXPECT_TRUE(Find(2) && !Find(1) && !Find(3));
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].iParam, 2) << "should contain the actor's index";
    EXPECT_EQ(events[0].lParam, 600) << "should contain the time at which the actor appears";
    EXPECT_EQ(events[0].position.x, 2);
}

TEST_F(ActorRecordsTest, CompletesAnnouncedActor) {
    Enter(EGameModeType_BattleRoyale);
    Battle2CPreCreateActorInfoNotify notice{.createTimeList = {600}};
    notice.actorInfoList = {Record(2, kHero, kEnemyCamp)};
    Receive(MSGID_BATTLE2C_PRECREATEACTORINFO_NOTIFY, notice);
    Step(2);
    const EntityRef announced = Find(2);
    ASSERT_TRUE(announced);
    EXPECT_FALSE(announced->actorDataComponent());

    EXPECT_EQ(announced, &Spawn(2, kHero, kEnemyCamp));
    EXPECT_FALSE(announced->preCreateActorComponent());
    EXPECT_TRUE(announced->renderTransformComponent()->actorModel);
    EXPECT_EQ(CampSize(kEnemyCamp), 1u);
}

TEST_F(ActorRecordsTest, ReconnectKeepsOnlyActorsThatAreSentAgain) {
    Enter();
    const EntityRef player = &SpawnPlayer(1), stays = &Spawn(2, kHero, kEnemyCamp), goes = &Spawn(3, kHero, kEnemyCamp);
    const Ref<SceneObject> body = stays->renderTransformComponent()->actorModel;

    // After a reconnect, the server sends the player first. The others are only removed once the list is complete.
    battle->OnEnterFight({});
    Send({Record(1, kHero, kOwnCamp, kPlayerId)});
    Step(3);
    EXPECT_TRUE(goes);
    Send({Record(2, kHero, kEnemyCamp), Record(4, kHero, kEnemyCamp)}, /*isEnterRoom=*/true);
    Step();
    EXPECT_TRUE(player && stays && !goes && Find(4));
    EXPECT_EQ(stays->renderTransformComponent()->actorModel, body);
    EXPECT_EQ(stays->renderTransformComponent()->root->Object().GetComponentsInChildren<SkinnedMeshRenderer>().size(),
              1u);
    EXPECT_EQ(CampSize(kOwnCamp), 1u) << "should not contain the player twice";
    EXPECT_FALSE(battle->world().GetSingleEntity().actorGroupComponent()->actors.contains(3));
}

TEST_F(ActorRecordsTest, FillsAndClearsTemporarySkill) {
    constexpr int32_t kSkill = 7, kOtherSkill = 8, kUnknownSkill = 99, kNoSkill = 0;
    SkillInfos rows{.infos = {{.tblId = kSkill}, {.tblId = kOtherSkill}}};
    rows.infos[0].skill_slot_type = rows.infos[1].skill_slot_type = ESkillSlotType_Temp;
    AddTable(rows);
    Enter();
    const SkillComponent& skills = *Spawn(2, kHero, kEnemyCamp).skillComponent();
    // The server sends how often a skill can still be used. `held` is the temporary skill that the actor then has.
    const struct {
        int32_t skill, usesLeft, held;
    } steps[] = {{kSkill, 1, kSkill},
                 {kOtherSkill, 0, kSkill},       // Ignored, because the actor doesn't have this skill.
                 {kUnknownSkill, 1, kSkill},     //
                 {kOtherSkill, 2, kOtherSkill},  // Replaces the first skill.
                 {kOtherSkill, 0, kNoSkill}};
    for (const auto& step : steps) {
        Send({{.index = 2,
               .parseType = EActorInfoParseType_Skill,
               .skillInfos = {{.skillId = step.skill, .curUseCnt = step.usesLeft}}}});
        EXPECT_EQ(skills.GetCurrentSkillId(ESkillSlotType_Temp), step.held) << "step " << &step - steps;
    }
}

TEST_F(ActorRecordsTest, BossHoldsBotsOnlyInItsOwnBattle) {
    Enter(EGameModeType_PVE);
    const auto& events = Watch(Quillory_ECS_UI_PVE2BossBorn);
    Spawn(9, kBoss, kNoCamp);
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].ulParam, 9u);

    // The bots wait for three seconds.
    constexpr float kWait = 3;
    StepFor(kWait - 0.35f);
    EXPECT_FALSE(AreBotsEnabled());
    StepFor(0.55f);
    EXPECT_TRUE(AreBotsEnabled());

    // Another boss appears, but a new battle begins during these three seconds. There, the bots are disabled until the
    // match has started, which never happens in this test.
    Spawn(10, kBoss, kNoCamp);
    Enter(EGameModeType_KillEvent);
    StepFor(kWait + 1);
    EXPECT_FALSE(AreBotsEnabled()) << "the boss of the last battle should not enable the bots of this one";
}

TEST_F(ActorRecordsTest, ResetIsOnlyLogged) {
    Enter();
    const GameEntity& player = SpawnPlayer();
    Battle2CResetActorNotify reset{.playerIndex = 2};
    reset.posData.Make().pos.Make().x = 700;
    Receive(MSGID_BATTLE2C_RESETACTOR_NOTIFY, reset);  // Ignored, because it is about another player.
    reset.playerIndex = 1;
    Receive(MSGID_BATTLE2C_RESETACTOR_NOTIFY, reset);
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"[ActorReset]Reset ActorNotifyEvent  weaponSkinId:0 weaponStarLv: "
                                                     "0 skillId: 0 SceneId: 1 ActiveActionID: ESAT_Normal"});
    EXPECT_EQ(player.transformComponent()->GetPosition().x, 1);
}

// These functions would apply a reset, but nothing calls them.
TEST_F(ActorRecordsTest, HandlersOfResetConvertUnits) {
    Enter();
    const GameEntity& player = SpawnPlayer();
    Battle2CResetActorNotify reset;
    reset.posData.Make().pos.Make().x = 700;  // In centimetres.
    SceneResetActorNotifyEvent::handlePosition(player, *reset.posData);
    EXPECT_EQ(player.transformComponent()->GetPosition().x, 7);

    // The message contains thousandths, the component ten-thousandths.
    reset.propertyData.Make() = {.propertyType = PROPERTY_DATA_TYPE_SPEED, .now = 50};
    SceneResetActorNotifyEvent::handleProperty(player, *reset.propertyData);
    EXPECT_EQ(player.actorDataComponent()->GetNowProperty(PROPERTY_DATA_TYPE_SPEED), 500);
}

}  // namespace Quillory
