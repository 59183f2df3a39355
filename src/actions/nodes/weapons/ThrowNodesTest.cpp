#include "actions/nodes/testing/WeaponNodeTest.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/combat/skills/SkillComponent.h"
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
        const auto& path =
            Parabola::Instance()->DrawParabolaLine(time, false, {0, 1, 0}, Vector3{0, 0.6f, 0.8f}, 18, 0.1f, 16, 0.4f);
        if (usual.empty()) usual = path;
        ASSERT_EQ(path.size(), usual.size());
        EXPECT_EQ(path.back().Xyz(), usual.back().Xyz());
        EXPECT_EQ(time, usual.back().w);
    }
    EXPECT_LT(usual.back().y, 0.5f) << "the path should end on the ground";
}

TEST_F(ThrowNodesTest, GrenadeFollowsAimedPathOnAllClients) {
    const int32_t aim = Define(R"({"class": "ParabolaDrawNode", "attribute": {"velocityStart": 15, "radius": 0.1,
        "gravity": 10, "bounciness": 0.5, "bShowParabolaBottomRing": true, "bottomRingPath": "Test/Spark"}})");
    const int32_t lob = Define(R"({"class": "Sequence", "children": [
        {"class": "GrenadeShootNode", "attribute": {"bOnlyTime2Boom": true, "delayTime": 100}},
        {"class": "TriggerNode", "attribute": {"dataMask": 8}}]})");
    Enter();
    auto& requests = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
    AddWall(8);
    GameEntity& player = AddFighter(1, ActorKind::Local);
    player.AddComponent<RenderTransformComponent>();
    player.weaponComponent()->shootActionID = lob;
    Start(player, aim);
    const std::vector<Vector3> line = AimLine().positions;
    ASSERT_GT(line.size(), 5u);
    EXPECT_NEAR(line.back().z, 7.5f, 0.5f);
    EXPECT_EQ(LiveEffects(), 1u);

    float time = 0;
    Parabola::Instance()->DrawParabolaLine(time, false, {9, 9, 9}, Vector3::Left(), 5, 0, 10, 0);
    player.actionV2Component()->Remove(aim);
    Step();
    EXPECT_FALSE(AimLine().Enabled());
    EXPECT_EQ(LiveEffects(), 0u);
    EXPECT_EQ(reports->size(), 1u);
    ASSERT_EQ(requests.size(), 1u);
    const auto& path = requests[0].actionData->path;
    ASSERT_GT(path.size(), line.size());
    for (size_t i = 0; i < line.size(); ++i)
        EXPECT_LT(Distance(Vector3(path[i].x, path[i].y, path[i].z) / 100, line[i]), 0.02f);
    EXPECT_LT(path[path.size() - 1].z, 700) << "the path should bounce off the wall";

    const std::vector<Vector3> here = Flight();
    ASSERT_GT(here.size(), line.size());
    for (size_t i = 1; i + 2 < line.size(); ++i) {
        // The grenade moves in each frame, so its position may be between those of two fixed steps.
        EXPECT_LT(Distance(here[i], line[i] + Project(here[i] - line[i], line[i + 1] - line[i])), 0.02f) << i;
        EXPECT_TRUE(line[i].z <= here[i].z && here[i].z <= line[i + 1].z) << i;
    }
    for (GameEntity* grenade : ActiveEntities<GrenadeComponent>()) grenade->Destroy();
    AddFighter(2, ActorKind::Remote, {0, 0, -5}, 2);
    C2BattleActionReq relayed = requests[0];
    relayed.actorIndex = 2;
    Receive(MSGID_BATTLE2C_ACTION_NOTIFY, relayed);
    Step();
    const std::vector<Vector3> there = Flight();
    ASSERT_NEAR(there.size(), here.size(), 1);
    for (size_t i = 1; i + 1 < here.size(); ++i) EXPECT_LT(Distance(there[i], here[i]), 0.2f) << i;
}

TEST_F(ThrowNodesTest, InterruptedAimOrDisabledWeaponThrowsNothing) {
    const int32_t aim = Define(R"({"class": "ParabolaDrawNode", "attribute": {"velocityStart": 15, "gravity": 10,
        "bShowParabolaBottomRing": true, "bottomRingPath": "Test/Spark", "decalPath": "Test/Spark"}})");
    const int32_t thrown = Define(R"({"class": "KeepRunningNode"})");
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    player.AddComponent<RenderTransformComponent>();
    player.weaponComponent()->shootActionID = thrown;
    for (const auto reason : {EInterruptType_Force, EInterruptType_None}) {
        player.weaponComponent()->enable = reason == EInterruptType_Force;
        Start(player, aim);
        EXPECT_EQ(LiveEffects(), 2u);
        EXPECT_TRUE(Quality::Current().depthTexture && AimLine().Enabled());
        player.actionV2Component()->RemoveAction(aim, reason);
        Step();
        EXPECT_EQ(LiveEffects(), 0u);
        EXPECT_FALSE(Quality::Current().depthTexture || AimLine().Enabled());
        EXPECT_EQ(Running(player, thrown), 0);
    }
}

TEST_F(ThrowNodesTest, GrenadeBurstsContinueUntilRoundsRunOut) {
    const int32_t lob = Define(R"({"class": "GrenadeShootNode", "attribute":
        {"shootType": 2, "velocityStart": 10, "gravity": 10, "delayTime": 100, "boomActionIds": [0, 0]}})");
    Enter();
    GameEntity& bot = AddFighter(1, ActorKind::Bot);
    // Bursts of 3 grenades, one every 2 steps. The 4 rounds suffice for one burst and the first grenade of the next.
    weaponRow.fire_bullet_count = 3;
    bot.weaponComponent()->fireRate = 0.59f;
    bot.weaponComponent()->bulletFireRate = 0.13f;
    bot.weaponReloadComponent()->CorrectConsumeBullet(4, 30);
    bot.actionV2Component()->Add(lob);
    std::vector<size_t> counts;
    for (int step = 0; step < 11; ++step) {
        Step();
        counts.push_back(ActiveEntities<GrenadeComponent>().size());
    }
    EXPECT_THAT(counts, ElementsAre(1, 1, 2, 2, 3, 3, 3, 3, 3, 4, 4));
    EXPECT_EQ(Running(bot, lob), 0);
    EXPECT_EQ(ActiveEntities<GrenadeComponent>().back()->grenade()->serialNum, 30);
    EXPECT_GT(PositionOf(*ActiveEntities<GrenadeComponent>()[0]).z, 5) << "a bot should calculate its own path";

    GameEntity& player = AddFighter(2, ActorKind::Local, {9, 0, 0});
    skinRow.bullet_model = 999;
    Start(player, lob);
    EXPECT_THAT(TakeErrors(), ElementsAre("BulletInfosData is nil in shoot.   modelPath = 999"));
    EXPECT_EQ(ActiveEntities<GrenadeComponent>().size(), 4u);
    EXPECT_EQ(player.weaponReloadComponent()->remainCount(), 30);
}

TEST_F(ThrowNodesTest, SkillGrenadeHurtsOnceByZoneAndLeavesNothing) {
    const int32_t grenade = Define(R"({"class": "SuperGrenadeNode", "attribute": {"grenadePerfab": "Test/Bullet",
        "flashEffect": "Test/Spark", "phaseRatio": 1, "delayTime": 0.3, "skillSlot": 2, "boomRadius": 8,
        "innerRadius": 3.2, "normalRadius": 2, "ratio": 0.5}})");
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    player.skillComponent()->SetNewSkillId(77, 0, ESkillSlotType_Expendable);
    GameEntity& friendly = AddFighter(2, ActorKind::Remote, {-1, 0, 10}, 2);
    AddFighter(3, ActorKind::Remote, {1, 0, 10});
    AddFighter(4, ActorKind::Remote, {4, 0, 10});
    AddFighter(5, ActorKind::Remote, {6, 0, 10});
    AddFighter(6, ActorKind::Remote, {12, 0, 10});
    const size_t placed = ActiveEntities<TransformComponent>().size();
    Start(player, grenade, AlongPath);
    Start(friendly, grenade, AlongPath);
    Step(6);
    EXPECT_THAT(TakeHits(), IsEmpty());
    Step(6);
    // Target, body part and damage ratio of each hit.
    std::vector<std::tuple<int32_t, int32_t, float>> zones;
    for (const DamageData& hit : TakeHits()) {
        zones.emplace_back(hit.desIndex, hit.part, hit.powerRatio);
        EXPECT_EQ(std::tie(hit.srcIndex, hit.weaponOrSkillId, hit.damageType), std::tuple(1, 77, EDamageType_Scope));
    }
    EXPECT_THAT(zones, UnorderedElementsAre(std::tuple(3, 1, 1.0f), std::tuple(4, 2, 1.0f), std::tuple(5, 2, 0.5f)));
    EXPECT_EQ(ActiveEntities<TransformComponent>().size(), placed);

    AddFighter(7, ActorKind::Remote, {0, 0, -2});
    for (const bool hasPath : {true, false}) {
        Start(player, grenade, hasPath ? AlongPath : nullptr);
        player.actionV2Component()->RemoveAction(grenade, EInterruptType_Force);
        EXPECT_EQ(TakeHits().size(), hasPath) << "a stop should make the grenade explode if it was thrown";
        EXPECT_EQ(ActiveEntities<TransformComponent>().size(), placed + 1);
    }
}

TEST_F(ThrowNodesTest, EachFragmentStartsActionWhereItLands) {
    const int32_t boom = Define(R"({"class": "TriggerNode", "attribute": {"dataMask": 2}})");
    const int32_t cluster = Define(Format(R"({{"class": "SuperGrenade2StageNode", "attribute": {{"fragmentCnt": 4,
        "frangmentPath": "Test/Bullet", "velocitys": [10, 5], "gravity": 10, "phaseRatio": 1, "fragmentBoomActionId": {0}}}}})",
                                          boom));
    Enter();
    auto& requests = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
    GameEntity& player = AddFighter(1, ActorKind::Local);
    const auto fromAbove = [](ActionRequestData& request) {
        request.dataMask = ActionMask::Position;
        request.actionData.position = {0, 5, 0};
    };
    Start(player, cluster, fromAbove);
    Step(18);
    // Messages contain hundredths, so these are multiples of 5 m.
    std::vector<std::pair<long, long>> landings;
    for (const auto& request : requests)
        landings.emplace_back(std::lround(request.actionData->pos->x / 500.0),
                              std::lround(request.actionData->pos->z / 500.0));
    EXPECT_THAT(landings, UnorderedElementsAre(std::pair(0, 2), std::pair(1, 0), std::pair(0, -1), std::pair(-1, 0)));
    EXPECT_EQ(Running(player, cluster), 0);

    Start(player, cluster, fromAbove);
    player.actionV2Component()->RemoveAction(cluster, EInterruptType_Force);
    Step(18);
    EXPECT_THAT(ActiveEntities<ParabolaComponent>(), IsEmpty());
    EXPECT_EQ(requests.size(), 4u);
}

TEST_F(ThrowNodesTest, ArcEndsBeforeTargetAndAimIsSentToOtherAction) {
    const int32_t leap = Define(R"({"class": "Sequence", "children": [
        {"class": "DrawParabolaLineByPosNode", "attribute": {"distance": 2, "maxHeight": 5, "gravity": -10, "step": 10}},
        {"class": "TriggerNode", "attribute": {"dataMask": 8}},
        {"class": "SendParabolaEndToOtherActionNode", "attribute": {"actionId": 9}}]})");
    Enter();
    auto& requests = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
    Start(AddFighter(1, ActorKind::Bot), leap, [](ActionRequestData& request) {
        request.dataMask = ActionMask::Position | ActionMask::Direction;
        request.actionData = {.position = {0, 0, -12.005f}, .direction = {0, 0, 1}};
    });
    ASSERT_EQ(requests.size(), 2u);
    // Messages contain hundredths. 1 is added to each component of a direction first.
    const auto& path = requests[0].actionData->path;
    ASSERT_EQ(path.size(), 11u);
    EXPECT_EQ(std::tie(path[5].y, path[5].z, path[10].y, path[10].z, path[10].w), std::tuple(500, -500, 0, -1000, 200));
    const auto& sent = *requests[1].actionData;
    EXPECT_EQ(std::tie(requests[1].actionTblId, requests[1].dataMask, sent.pos->z, sent.dir->x, sent.dir->z),
              std::tuple(9, 0, -1200, 100, 200));

    float time = 0;
    std::vector<Vector4> none;
    EXPECT_FALSE(PVE2GamePlayUtils::ShootNodeUtils_ComputeProjectilePath({}, {0, 9, 5}, 5, -10, 10, time, none));
    EXPECT_THAT(none, IsEmpty());
    EXPECT_THAT(TakeWarnings(), ElementsAre("ProjectilePath Point NaN! break path!!!"));
}

}  // namespace Quillory
