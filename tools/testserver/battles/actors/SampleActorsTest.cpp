#include "actions/runner/ActionV2Component.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/SceneHelpers.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/life/PreCreateActorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/actors/views/ActorView.h"
#include "battle/movement/LocalControlComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "engine/render/Renderer.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"
#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {

class SampleActorsTest : public SampleBattleTest {
protected:
    static constexpr int32_t kPlayer = 1, kEnemy = 2;
    static constexpr int32_t kEnemyTeam = 2;

    void Leave(int32_t index) {
        Room().Find(index)->SetStatus(PbProtocol::EActorStatus_Destroy);
        Room().SendActor(*Room().Find(index), PbProtocol::EActorInfoParseType_Status);
    }
    void ReturnAndExpectToStay(int32_t index) {
        Room().Find(index)->SetStatus(PbProtocol::EActorStatus_Normal);
        Room().SendActor(*Room().Find(index), PbProtocol::EActorInfoParseType_All);
        Play(3);
        ASSERT_TRUE(FindEntity(index));
        EXPECT_TRUE(EntityOf(index).CanbeHurt());
        EXPECT_TRUE(EntityOf(index).renderTransformComponent()->actorModel);
        EXPECT_TRUE(GetSceneComponent<ActorGroupComponent>()->actors.contains(index));
    }
};

TEST_F(SampleActorsTest, EveryActorAppearsAndDisappears) {
    ASSERT_TRUE(EnterBattle());
    std::vector<EntityRef> actors;
    // All positions must be on the map, because drones fall.
    float x = -33;
    for (const auto& row : Tables().GetActorInfosInfos()) {
        TestServing::Actor& added = Room().Add(row.tblId, kEnemyTeam, {x += 2, 0, 0});
        // Some actors, such as drones, belong to a player.
        added.info.actorBaseData->ownIndex = kPlayer;
        // Without AI, the actor stays where it is.
        added.info.actorBaseData->agentId = 0;
        Room().SendActor(added, PbProtocol::EActorInfoParseType_All);
        Play(0.3f);
        const GameEntity& entity = *actors.emplace_back(&EntityOf(added.info.index));
        const RenderTransformComponent& shown = *entity.renderTransformComponent();
        ASSERT_TRUE(shown.GetRoot()) << row.name;
        EXPECT_NE(shown.GetRoot()->Object().GetComponentInChildren<Renderer>(true), nullptr) << row.name;
        EXPECT_LT(Distance(shown.GetPosition(), {x, 0, 0}), 1) << row.name;
        Room().Remove(added.info.index);
    }
    Play(3);
    for (const EntityRef& actor : actors) EXPECT_FALSE(actor) << actor->actorDataComponent()->profileData->name;
}

TEST_F(SampleActorsTest, AnnouncedActorIsCompletedAndThenUpdated) {
    using namespace PbProtocol;
    ASSERT_TRUE(EnterBattle());
    // The server announces an actor, and then sends its data.
    constexpr int32_t kBot = 1002, kEnemyCamp = 2, kDamage = 30, kOtherClient = 77;
    TestServing::Actor& coming = Room().Add(kBot, kEnemyCamp, {4, 0, 2});
    coming.info.agentData.Make() = {.controlId = kOtherClient};
    Room().SendAll(MSGID_BATTLE2C_PRECREATEACTORINFO_NOTIFY,
                   Battle2CPreCreateActorInfoNotify{.createTimeList = {Room().now}, .actorInfoList = {coming.info}});
    Play(0.2f);
    const EntityRef entity = &EntityOf(coming.Index());
    EXPECT_FALSE(entity->renderTransformComponent());

    Room().SendActor(coming, EActorInfoParseType_All);
    Play(0.3f);
    ASSERT_TRUE(entity && entity->renderTransformComponent()->actorModel);
    EXPECT_FALSE(entity->preCreateActorComponent());

    Room().Hurt({.srcIndex = 1, .desIndex = coming.Index(), .damage = kDamage});
    Play(0.2f);
    const ActorDataComponent& actor = *entity->actorDataComponent();
    EXPECT_EQ(actor.curHp, actor.maxHp - kDamage);
    EXPECT_NEAR(entity->renderTransformComponent()->actorView->_enemyBloodUpdate->GetBillboardVal(),
                1 - float(kDamage) / actor.maxHp, 1e-4f);
}

TEST_F(SampleActorsTest, PlayersDieAndRespawn) {
    server.options.puppets = 1;
    ASSERT_TRUE(EnterBattle());
    // With auto-fire, the player would shoot the enemy in the crosshair.
    OperatorControllerNew::Instance().autoFire = OperatorControllerNew::kManualFire;
    for (const auto& [killer, killed] : {std::pair{2, 1}, {1, 2}}) {
        const GameEntity& victim = EntityOf(killed);
        const ActionV2Component& actions = *victim.actionV2Component();
        const float reloadSpeed = victim.animatorComponent()->GetFloat("ReloadScale");
        Room().Hurt({.srcIndex = killer, .desIndex = killed, .damage = 10'000});
        ASSERT_TRUE(PlayUntil([&] { return actions.GetSameActionIdRuningCount(actions.deadAction) == 1; }, 2));
        EXPECT_FALSE(victim.CanbeHurt());
        ASSERT_TRUE(PlayUntil([&] { return victim.CanbeHurt(); }));
        Play(1.5f);
        EXPECT_EQ(actions.GetSameActionIdRuningCount(actions.deadAction), 0);
        EXPECT_TRUE(victim.actorDataComponent()->IsHpFull());
        EXPECT_TRUE(LocalPlayer().localControlComponent()->Moveable);
        EXPECT_EQ(victim.animatorComponent()->GetFloat("ReloadScale"), reloadSpeed)
            << "should still reload at the speed of the weapon";
    }
    EXPECT_NEAR(EntityOf(2).renderTransformComponent()->actorView->_enemyBloodUpdate->GetBillboardVal(), 1, 1e-4f);
}

TEST_F(SampleActorsTest, ActorThatReturnsSoonStays) {
    server.options.puppets = 1;  // The enemy.
    ASSERT_TRUE(EnterBattle());
    // With auto-fire, the player would shoot the enemy.
    OperatorControllerNew::Instance().autoFire = OperatorControllerNew::kManualFire;
    for (const int32_t index : {kPlayer, kEnemy}) {
        SCOPED_TRACE(index);
        // Return as soon as the client has noticed that the actor is leaving.
        Leave(index);
        ASSERT_TRUE(PlayUntil([&] { return !EntityOf(index).CanbeHurt(); }, 1));
        ASSERT_NO_FATAL_FAILURE(ReturnAndExpectToStay(index));

        // Return while the actor is disappearing.
        Leave(index);
        Play(0.8f);
        ASSERT_NO_FATAL_FAILURE(ReturnAndExpectToStay(index));
    }
}

TEST_F(SampleActorsTest, ActorKeepsWeaponWhenCharacterChanges) {
    server.options.puppets = 1;
    ASSERT_TRUE(EnterBattle());
    const auto weaponsOn = [](int32_t index) {
        SceneObject& body = need(EntityOf(index).renderTransformComponent()->actorModel.Get(), "body");
        const auto isHand = [](const Transform& node) { return node.Object().Name() == "WeaponR"; };
        return need(FindNode(body.GetTransform(), isHand), "hand").Children().size();
    };
    Play(0.5f);
    const size_t one = weaponsOn(2);

    // The enemy becomes another character.
    constexpr int32_t kFisher = 1003;
    TestServing::Actor& actor = *Room().Find(2);
    const int32_t before = std::exchange(actor.info.actorBaseData->actorItemId, kFisher);
    actor.info.actorBaseData->actorTblId = kFisher;
    Room().SendActor(actor, PbProtocol::EActorInfoParseType_All);
    Play(0.5f);
    EXPECT_EQ(weaponsOn(2), one);
    // The next actor reuses the first one's model, which has been returned to the pool.
    TestServing::Actor& next = Room().Add(before, 2, {0, 0, 3});
    next.info.agentData.Make();  // No client controls it.
    Room().SendActor(next, PbProtocol::EActorInfoParseType_All);
    Play(0.5f);
    EXPECT_EQ(weaponsOn(next.Index()), one);
}

TEST_F(SampleActorsTest, ScriptCanShowLobbyModelManyTimes) {
    StartGame();
    // Row 1001 of ActorInfos is the hero. The type 4 stands for a parameter that is a `bool`.
    const size_t objects = SceneObject::Roots().size();
    EXPECT_EQ(Eval(R"(
        local name
        for i = 1, 20 do
            local model = Util.CreateUIModel(1001, nil)
            Util.SetModelAnimatorParameter_Lobby(4, model.gameObject, "ShowUp", 1)
            name = model.actorInfo.avatarId
            model:Destroy()
        end
        return name)"),
              "Hero");
    EXPECT_EQ(SceneObject::Roots().size(), objects);
}

}  // namespace Quillory
