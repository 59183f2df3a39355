#include "actions/nodes/testing/WeaponNodeTest.h"
#include "battle/SyncRounding.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/grenades/GrenadeComponent.h"
#include "battle/weapons/grenades/Parabola.h"
#include "battle/weapons/grenades/ParabolaComponent.h"
#include "battle/weapons/grenades/ShootNodeUtils.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/Quality.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::ElementsAre;
using ::testing::IsEmpty;
using ::testing::UnorderedElementsAre;

class ThrowNodesTest : public WeaponNodeTest {
protected:
    static const LineRenderer& AimLine() { return *SceneObject::Find("ParabolaLine")->GetComponent<LineRenderer>(); }

    /// Returns the position of the only flying object in each step until it lands.
    std::vector<Vector3> Flight() {
        std::vector<Vector3> places;
        for (auto flying = ActiveEntities<ParabolaComponent>();
             flying.size() == 1 && !flying[0]->parabolaComponent()->m_bEnd;
             flying = ActiveEntities<ParabolaComponent>()) {
            places.push_back(PositionOf(*flying[0]));
            Step();
        }
        return places;
    }

    /// Adds a player who aims with the action `aim`. The end of the aiming starts the action `thrown`.
    GameEntity& AddAimingPlayer(int32_t aim, int32_t thrown) {
        GameEntity& player = AddFighter(1, ActorKind::Local);
        player.AddComponent<RenderTransformComponent>();
        player.weaponComponent()->shootActionID = thrown;
        Start(player, aim);
        return player;
    }
    int32_t DefineMarkedAim() {
        return Define(R"({"class": "ParabolaDrawNode", "attribute": {"velocityStart": 15, "gravity": 10,
            "bShowParabolaBottomRing": true, "bottomRingPath": "Test/Spark", "decalPath": "Test/Spark"}})");
    }
    /// Expects that the line of `DefineMarkedAim` is visible, with a ring and a decal at the target, or nothing of it.
    static void ExpectAimIsShown(bool isShown) {
        EXPECT_EQ(LiveEffects(), isShown ? 2u : 0u);
        EXPECT_EQ(Quality::Current().depthTexture, isShown);
        EXPECT_EQ(AimLine().Enabled(), isShown);
    }

    /// Defines bursts of grenades, which continue until the magazine is empty (`shootType` 2).
    int32_t DefineGrenadeBursts() {
        return Define(R"({"class": "GrenadeShootNode", "attribute":
            {"shootType": 2, "velocityStart": 10, "gravity": 10, "delayTime": 100, "boomActionIds": [0, 0]}})");
    }

    /// Defines a grenade that explodes 0.3 s after its flight. It hits the head up to 3.2 m, and the body up to 5.2 m
    /// (`innerRadius` + `normalRadius`). Up to 8 m, it hits the body with half the damage. It belongs to the skill in
    /// `skillSlot` 2.
    int32_t DefineSkillGrenade() {
        return Define(R"({"class": "SuperGrenadeNode", "attribute": {"grenadePerfab": "Test/Bullet",
            "flashEffect": "Test/Spark", "phaseRatio": 1, "delayTime": 0.3, "skillSlot": 2, "boomRadius": 8,
            "innerRadius": 3.2, "normalRadius": 2, "ratio": 0.5}})");
    }

    /// Defines a throw of 4 fragments, which fall from a height of 5 m. The first one flies forwards at 10 m/s, the
    /// others to the right, back and left at 5. Where a fragment lands, it sends a request with its position (data mask
    /// 2).
    int32_t DefineFragments() {
        const int32_t boom = Define(R"({"class": "TriggerNode", "attribute": {"dataMask": 2}})");
        return Define(Format(R"({{"class": "SuperGrenade2StageNode", "attribute": {{"fragmentCnt": 4,
            "frangmentPath": "Test/Bullet", "velocitys": [10, 5], "gravity": 10, "phaseRatio": 1, "fragmentBoomActionId": {0}}}}})",
                             boom));
    }
    static void AtTwelveMetresBehind(ActionRequestData& request) {
        request.dataMask = ActionMask::Position | ActionMask::Direction;
        request.actionData = {.position = {0, 0, -12.005f}, .direction = {0, 0, 1}};
    }
    static void FromAbove(ActionRequestData& request) {
        request.dataMask = ActionMask::Position;
        request.actionData.position = {0, 5, 0};
    }

    /// Adds a motion path from (0, 3, 0) to (0, 3, 10), which takes 0.3 s.
    static void AlongPath(ActionRequestData& request) {
        request.dataMask = ActionMask::Motion;
        request.actionData.motionPath = std::vector<Vector4>{{0, 3, 0, 0}, {0, 3, 10, 0.3f}};
        request.actionData.motionTime = 0.3f;
    }
};

TEST_F(ThrowNodesTest, PathIsSameAtAnyFrameRate) {
    Enter();
    AddWall(30);
    std::vector<Vector4> usual;
    for (const int rate : {30, 240}) {
        RunFrames(1, 1.0f / rate);
        float time = 0;
        const auto& path = Parabola::Instance()->DrawParabolaLine(
            time, /*isDrawLine=*/false, /*startPos=*/{0, 1, 0}, /*direction=*/Vector3{0, 0.6f, 0.8f},
            /*velocityValue=*/18, /*radius=*/0.1f, /*gravity=*/16, /*bounciness=*/0.4f);
        if (usual.empty()) usual = path;
        ASSERT_EQ(path.size(), usual.size());
        EXPECT_EQ(path.back().Xyz(), usual.back().Xyz());
        EXPECT_EQ(time, usual.back().w);
    }
    EXPECT_LT(usual.back().y, 0.5f) << "the path should end on the ground";
}

TEST_F(ThrowNodesTest, RingLiesFlatOnSlope) {
    const int32_t aim = Define(R"({"class": "ParabolaDrawNode", "attribute": {"velocityStart": 15, "gravity": 10,
        "bShowParabolaBottomRing": true, "bottomRingPath": "Test/Spark"}})");
    Enter();
    Transform& slope = SceneObject::Find("Scenery")->GetTransform();
    slope.SetRotation(Quaternion::Euler(-15, 0, 0));
    AddAimingPlayer(aim, /*thrown=*/0);
    ASSERT_EQ(LiveEffects(), 1u);
    EXPECT_LT(Angle(SceneObject::FindObjectOfType<EffectCtrl>()->GetTransform().Up(), slope.Up()), 0.1f);
}

class AimedGrenadeTest : public ThrowNodesTest {
protected:
    /// Starts a battle with a player who aims at a wall 8 m away.
    void AimAtWall() {
        const int32_t lob = Define(R"({"class": "Sequence", "children": [
            {"class": "GrenadeShootNode", "attribute": {"bOnlyTime2Boom": true, "delayTime": 100}},
            {"class": "TriggerNode", "attribute": {"dataMask": 8}}]})");
        Enter();
        requests = &Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
        AddWall(8);
        player = &AddAimingPlayer(mAim, lob);
        line = AimLine().positions;
        ASSERT_GT(line.size(), 5u);
    }
    /// Ends the aiming, which starts the throw.
    void Throw() {
        // Another path, which somebody else calculates in the meantime, must not matter.
        float time = 0;
        Parabola::Instance()->DrawParabolaLine(time, /*isDrawLine=*/false, /*startPos=*/{9, 9, 9}, Vector3::Left(),
                                               /*velocityValue=*/5, /*radius=*/0, /*gravity=*/10, /*bounciness=*/0);
        player->actionV2Component()->Remove(mAim);
        Step();
    }

    GameEntity* player = nullptr;
    /// The line that was shown while the player aimed. It ends at the wall.
    std::vector<Vector3> line;
    /// The throw sends its path (data mask 8) to the server.
    const std::vector<C2BattleActionReq>* requests = nullptr;

private:
    const int32_t mAim = Define(R"({"class": "ParabolaDrawNode", "attribute": {"velocityStart": 15, "radius": 0.1,
        "gravity": 10, "bounciness": 0.5, "bShowParabolaBottomRing": true, "bottomRingPath": "Test/Spark"}})");
};

TEST_F(AimedGrenadeTest, PathIsShownUpToWallUntilThrow) {
    AimAtWall();
    EXPECT_NEAR(line.back().z, 7.5f, 0.5f);
    EXPECT_EQ(LiveEffects(), 1u);
    Throw();
    EXPECT_FALSE(AimLine().Enabled());
    EXPECT_EQ(LiveEffects(), 0u);
    EXPECT_EQ(reports->size(), 1u);
}

TEST_F(AimedGrenadeTest, RequestContainsWholePath) {
    AimAtWall();
    Throw();
    ASSERT_EQ(requests->size(), 1u);
    const auto& path = requests->front().actionData->path;
    ASSERT_GT(path.size(), line.size());
    // Messages contain hundredths.
    for (size_t i = 0; i < line.size(); ++i)
        EXPECT_LT(Distance(Vector3(path[i].x, path[i].y, path[i].z) / 100, line[i]), 0.02f);
    EXPECT_LT(path[path.size() - 1].z, 700) << "the path should bounce off the wall";
}

TEST_F(AimedGrenadeTest, GrenadeFollowsShownLine) {
    AimAtWall();
    Throw();
    const std::vector<Vector3> flight = Flight();
    ASSERT_GT(flight.size(), line.size());
    for (size_t i = 1; i + 2 < line.size(); ++i) {
        // The grenade moves in each frame, so its position may be between those of two fixed steps.
        EXPECT_LT(Distance(flight[i], line[i] + Project(flight[i] - line[i], line[i + 1] - line[i])), 0.02f) << i;
        EXPECT_TRUE(line[i].z <= flight[i].z && flight[i].z <= line[i + 1].z) << i;
    }
}

TEST_F(AimedGrenadeTest, GrenadeFollowsSamePathOnOtherClients) {
    AimAtWall();
    Throw();
    const std::vector<Vector3> here = Flight();
    for (GameEntity* grenade : ActiveEntities<GrenadeComponent>()) grenade->Destroy();

    // Receive the same request from another player.
    AddFighter(2, ActorKind::Remote, {0, 0, -5}, 2);
    C2BattleActionReq relayed = requests->at(0);
    relayed.actorIndex = 2;
    Receive(MSGID_BATTLE2C_ACTION_NOTIFY, relayed);
    Step();
    const std::vector<Vector3> there = Flight();
    ASSERT_NEAR(there.size(), here.size(), 1);
    for (size_t i = 1; i + 1 < here.size(); ++i) EXPECT_LT(Distance(there[i], here[i]), 0.2f) << i;
}

TEST_F(ThrowNodesTest, InterruptedAimThrowsNothing) {
    const int32_t aim = DefineMarkedAim(), thrown = Define(R"({"class": "KeepRunningNode"})");
    Enter();
    GameEntity& player = AddAimingPlayer(aim, thrown);
    ExpectAimIsShown(true);
    player.actionV2Component()->RemoveAction(aim, EInterruptType_Force);
    Step();
    EXPECT_EQ(Running(player, thrown), 0);
    ExpectAimIsShown(false);
}

TEST_F(ThrowNodesTest, DisabledWeaponThrowsNothing) {
    const int32_t aim = DefineMarkedAim(), thrown = Define(R"({"class": "KeepRunningNode"})");
    Enter();
    GameEntity& player = AddAimingPlayer(aim, thrown);
    player.weaponComponent()->enable = false;
    ExpectAimIsShown(true);
    player.actionV2Component()->RemoveAction(aim, EInterruptType_None);
    Step();
    EXPECT_EQ(Running(player, thrown), 0);
    ExpectAimIsShown(false);
}

TEST_F(ThrowNodesTest, GrenadeBurstsContinueUntilRoundsRunOut) {
    const int32_t bursts = DefineGrenadeBursts();
    Enter();
    GameEntity& bot = AddFighter(1, ActorKind::Bot);
    // Bursts of 3 grenades begin every 9 steps, and their grenades follow each other after 2 steps. The 4 rounds
    // suffice for one burst and the first grenade of the next.
    weaponRow.fire_bullet_count = 3;
    bot.weaponComponent()->fireRate = 0.59f;
    bot.weaponComponent()->bulletFireRate = 0.13f;
    // 4 of 30 rounds are left, so the grenades have the numbers 27 to 30.
    bot.weaponReloadComponent()->CorrectConsumeBullet(4, 30);
    bot.actionV2Component()->Add(bursts);
    std::vector<size_t> counts;
    for (int step = 0; step < 11; ++step) {
        Step();
        counts.push_back(ActiveEntities<GrenadeComponent>().size());
    }
    EXPECT_THAT(counts, ElementsAre(1, 1, 2, 2, 3, 3, 3, 3, 3, 4, 4));
    EXPECT_EQ(Running(bot, bursts), 0);
    EXPECT_EQ(ActiveEntities<GrenadeComponent>().back()->grenade()->serialNum, 30);
    EXPECT_GT(PositionOf(*ActiveEntities<GrenadeComponent>()[0]).z, 5) << "a bot should calculate its own path";
}

TEST_F(ThrowNodesTest, WeaponWithoutValidBulletKeepsItsRounds) {
    const int32_t bursts = DefineGrenadeBursts();
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    skinRow.bullet_model = 999;
    Start(player, bursts);
    EXPECT_THAT(TakeErrors(), ElementsAre("BulletInfosData is nil in shoot.   modelPath = 999"));
    EXPECT_THAT(ActiveEntities<GrenadeComponent>(), IsEmpty());
    EXPECT_EQ(player.weaponReloadComponent()->remainCount(), 30);
}

TEST_F(ThrowNodesTest, SkillGrenadeHurtsEnemiesByZone) {
    const int32_t grenade = DefineSkillGrenade();
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    // The grenade explodes at (0, 3, 10), 3 m above the enemies. It hits the head up to a distance of 3.2 m, and the
    // body up to 5.2 m. Up to 8 m, it hits the body with half the damage.
    constexpr int32_t kFriend = 2, kInInnerZone = 3, kInOuterZone = 4, kBeyondZones = 5, kOutOfReach = 6;
    constexpr int32_t kPlayersCamp = 2;
    AddFighter(kFriend, ActorKind::Remote, {-1, 0, 10}, kPlayersCamp);
    AddFighter(kInInnerZone, ActorKind::Remote, {1, 0, 10});
    AddFighter(kInOuterZone, ActorKind::Remote, {4, 0, 10});
    AddFighter(kBeyondZones, ActorKind::Remote, {6, 0, 10});
    AddFighter(kOutOfReach, ActorKind::Remote, {12, 0, 10});
    Start(player, grenade, AlongPath);
    Step(12);
    using TargetPartRatio = std::tuple<int32_t, int32_t, float>;
    std::vector<TargetPartRatio> found;
    for (const DamageData& hit : TakeHits()) found.emplace_back(hit.desIndex, hit.part, hit.powerRatio);
    EXPECT_THAT(found, UnorderedElementsAre(TargetPartRatio(kInInnerZone, EActorPartType_Head, 1),
                                            TargetPartRatio(kInOuterZone, EActorPartType_Body, 1),
                                            TargetPartRatio(kBeyondZones, EActorPartType_Body, 0.5f)));
}

TEST_F(ThrowNodesTest, SkillGrenadeExplodesAfterFlashAndLeavesNothing) {
    const int32_t grenade = DefineSkillGrenade();
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    player.skillComponent()->SetNewSkillId(77, 0, ESkillSlotType_Expendable);
    AddFighter(2, ActorKind::Remote, {1, 0, 10});
    const size_t objects = ActiveEntities<TransformComponent>().size();
    Start(player, grenade, AlongPath);
    Step(6);
    EXPECT_THAT(TakeHits(), IsEmpty()) << "the grenade should still flash";
    Step(6);
    const auto hits = TakeHits();
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].srcIndex, 1);
    EXPECT_EQ(hits[0].weaponOrSkillId, 77);
    EXPECT_EQ(hits[0].damageType, EDamageType_Scope);
    EXPECT_EQ(ActiveEntities<TransformComponent>().size(), objects);
}

TEST_F(ThrowNodesTest, SkillGrenadeOfOtherPlayerIsOnlyShown) {
    const int32_t grenade = DefineSkillGrenade();
    Enter();
    AddFighter(1, ActorKind::Local);
    constexpr int32_t kPlayersCamp = 2;
    GameEntity& thrower = AddFighter(2, ActorKind::Remote, {-1, 0, 10}, kPlayersCamp);
    AddFighter(3, ActorKind::Remote, {1, 0, 10});
    const size_t objects = ActiveEntities<TransformComponent>().size();
    Start(thrower, grenade, AlongPath);
    EXPECT_GT(ActiveEntities<TransformComponent>().size(), objects);
    Step(12);
    EXPECT_THAT(TakeHits(), IsEmpty()) << "the thrower's client should report the hits";
    EXPECT_EQ(ActiveEntities<TransformComponent>().size(), objects);
}

TEST_F(ThrowNodesTest, StoppedActionLetsThrownSkillGrenadeExplode) {
    const int32_t grenade = DefineSkillGrenade();
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    AddFighter(2, ActorKind::Remote, {0, 0, -2});
    const size_t objects = ActiveEntities<TransformComponent>().size();
    Start(player, grenade, AlongPath);
    player.actionV2Component()->RemoveAction(grenade, EInterruptType_Force);
    EXPECT_EQ(TakeHits().size(), 1u) << "should explode near the player, where its flight begins";
    EXPECT_EQ(ActiveEntities<TransformComponent>().size(), objects);

    // Without a path, nothing is thrown.
    Start(player, grenade);
    player.actionV2Component()->RemoveAction(grenade, EInterruptType_Force);
    EXPECT_THAT(TakeHits(), IsEmpty());
    EXPECT_EQ(ActiveEntities<TransformComponent>().size(), objects);
}

TEST_F(ThrowNodesTest, EachFragmentStartsActionWhereItLands) {
    const int32_t fragments = DefineFragments();
    Enter();
    const auto& requests = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
    GameEntity& player = AddFighter(1, ActorKind::Local);
    Start(player, fragments, FromAbove);
    // The fragments fall for 1 s.
    StepFor(1.2f);
    std::vector<Vector3> landings;
    for (const auto& request : requests) landings.push_back(FromHundredths(*request.actionData->pos));
    const auto near = [](float x, float z) {
        return ::testing::Truly([=](const Vector3& landing) {
            return Distance({landing.x, 0, landing.z}, {x, 0, z}) < 0.5f;
        });
    };
    EXPECT_THAT(landings, UnorderedElementsAre(near(0, 10), near(5, 0), near(0, -5), near(-5, 0)));
    EXPECT_EQ(Running(player, fragments), 0);
}

TEST_F(ThrowNodesTest, StoppedActionRemovesItsFragments) {
    const int32_t fragments = DefineFragments();
    Enter();
    const auto& requests = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
    GameEntity& player = AddFighter(1, ActorKind::Local);
    Start(player, fragments, FromAbove);
    player.actionV2Component()->RemoveAction(fragments, EInterruptType_Force);
    StepFor(1.2f);
    EXPECT_THAT(ActiveEntities<ParabolaComponent>(), IsEmpty());
    EXPECT_EQ(requests.size(), 0u) << "no fragment should have landed";
}

TEST_F(ThrowNodesTest, ArcEndsBeforeTarget) {
    // The `TriggerNode` sends the path (data mask 8).
    const int32_t leap = Define(R"({"class": "Sequence", "children": [
        {"class": "DrawParabolaLineByPosNode", "attribute": {"distance": 2, "maxHeight": 5, "gravity": -10, "step": 10}},
        {"class": "TriggerNode", "attribute": {"dataMask": 8}}]})");
    Enter();
    const auto& requests = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
    Start(AddFighter(1, ActorKind::Bot), leap, AtTwelveMetresBehind);
    ASSERT_EQ(requests.size(), 1u);
    // The arc has 10 steps, and ends 2 m before the target. Messages contain hundredths.
    const auto& path = requests[0].actionData->path;
    ASSERT_EQ(path.size(), 11u);
    const auto &middle = path[5], &end = path[10];
    EXPECT_EQ(std::tie(middle.y, middle.z), std::tuple(500, -500));
    EXPECT_EQ(std::tie(end.y, end.z), std::tuple(0, -1000));
    EXPECT_EQ(end.w, 200) << "should take 2 s: 1 s up, and 1 s down";
}

TEST_F(ThrowNodesTest, AimOfArcIsSentToOtherAction) {
    const int32_t aim = Define(R"({"class": "Sequence", "children": [
        {"class": "DrawParabolaLineByPosNode", "attribute": {"distance": 2, "maxHeight": 5, "gravity": -10, "step": 10}},
        {"class": "SendParabolaEndToOtherActionNode", "attribute": {"actionId": 9}}]})");
    Enter();
    const auto& requests = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
    Start(AddFighter(1, ActorKind::Bot), aim, AtTwelveMetresBehind);
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].actionTblId, 9);
    EXPECT_EQ(requests[0].dataMask, 0) << "the node intentionally sends no mask";
    EXPECT_EQ(requests[0].actionData->pos->z, -1200);
    EXPECT_EQ(FromHundredths(*requests[0].actionData->dir) - Vector3::One(), Vector3::Forward());
}

TEST_F(ThrowNodesTest, ThereIsNoArcToPointAboveItsMaximumHeight) {
    float time = 0;
    std::vector<Vector4> path;
    EXPECT_FALSE(PVE2GamePlayUtils::ShootNodeUtils_ComputeProjectilePath(
        /*start=*/{}, /*end=*/{0, 9, 5}, /*maxHeight=*/5, /*gravity=*/-10, /*step=*/10, time, path));
    EXPECT_THAT(path, IsEmpty());
    EXPECT_THAT(TakeWarnings(), ElementsAre("ProjectilePath Point NaN! break path!!!"));
}

}  // namespace Quillory
