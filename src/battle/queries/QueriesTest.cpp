#include "battle/GameLayers.h"
#include "battle/GameValues.h"
#include "battle/actors/model/ActorTags.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/GameEntityMap.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/queries/ActorQueries.h"
#include "battle/queries/RayQueries.h"
#include "battle/queries/Regions.h"
#include "battle/testing/BattleTest.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "engine/application/Screen.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/scene/Layers.h"

namespace Quillory {

/// The shooter or source of a query belongs to `kOwnCamp`.
static constexpr int32_t kOwnCamp = 1, kEnemies = 2;

static SceneObject& AddBox(const Vector3& position, const Vector3& size, const char* layer = "Ground") {
    SceneObject& object = SceneObject::Create(layer);
    object.SetLayer(Layers::NameToLayer(layer));
    object.GetTransform().SetPosition(position);
    object.AddComponent<BoxCollider>().SetBox({}, size);
    return object;
}

/// Creates an actor that is 0.5 m wide and 1.8 m high, with its feet at the position.
static GameEntity& AddActor(WorldModule& world, uint64_t id, const Vector3& position, int32_t camp, const char* layer) {
    GameEntity& entity = world.CreateEntity(id);
    entity.AddComponent<ActorDataComponent>()->Camp = camp;
    entity.AddComponent<StateComponent>();
    entity.AddComponent<TagCanBeHurtComponent>();
    entity.AddComponent<RenderTransformComponent>();
    SceneObject& model = AddBox(position, {0.5f, 1.8f, 0.5f}, layer);
    model.GetComponent<BoxCollider>()->SetBox({0, 0.9f, 0}, {0.5f, 1.8f, 0.5f});
    SceneObject::Create("Middle", &model.GetTransform()).GetTransform().SetLocalPosition({0, 0.9f, 0});
    entity.AddComponent<TransformComponent>()->SetTransform(model);
    return entity;
}

/// A map with ground at height 0 and actors on it.
class QueriesTest : public GameTest {
protected:
    QueriesTest() {
        InitConstants();
        AddBox({0, -0.5f, 0}, {100, 1, 100});
    }

    GameEntity& AddActor(const Vector3& position, int32_t camp, const char* layer = "Player_Collision") {
        return Quillory::AddActor(world, ++mIds, position, camp, layer);
    }

    WorldModule world;
    GameEntity* target = nullptr;
    const RaycastHit* found = nullptr;

private:
    uint64_t mIds = 0;
};

TEST_F(QueriesTest, CanvasFitsScreen) {
    // The canvas has the screen's aspect ratio, and is at least 1920 x 1080 units large.
    struct Case {
        int width, height, canvasWidth, canvasHeight;
    };
    for (const Case& c : {Case{2436, 1125, 2338, 1080}, {1024, 768, 1920, 1440}, {1280, 720, 1920, 1080}}) {
        Screen::SetSize(c.width, c.height);
        // The canvas changes with the screen. Further calls of `InitConstants` must not change it again.
        for (int calls = 0; calls < 2; ++calls) {
            EXPECT_EQ(BattleValues().OriginalResolutionWidth, c.canvasWidth);
            EXPECT_EQ(BattleValues().OriginalResolutionHeight, c.canvasHeight);
            InitConstants();
        }
    }
}

TEST_F(QueriesTest, VerticalQueriesFindGround) {
    // The ground is at a height of 0. An actor up to 0.3 m above it counts as standing on it.
    RaycastHit hit;
    for (const auto& [height, grounded] : {std::pair{0.25f, true}, {0.35f, false}, {-0.15f, true}, {199.9f, false}}) {
        EXPECT_EQ(IsOnGrounded({0, height, 0}, hit), grounded) << height;
    }
    EXPECT_FALSE(IsOnGrounded({0, 300, 0}, hit));
    EXPECT_EQ(hit.distance, 0) << "should clear the last hit";

    // Rays from a height of 1: 2 m down, of length 0, and 2 m up to a box whose bottom is at 2.5.
    Vector3 point, normal;
    EXPECT_EQ(CheckVerticalCollision({0, 1, 0}, -2, point), HitSurface::Ground);
    EXPECT_EQ(CheckVerticalCollision({0, 1, 0}, 0, point), HitSurface::Nothing);
    EXPECT_EQ(point, Vector3());
    AddBox({0, 3, 0}, {1, 1, 1});
    EXPECT_EQ(CheckVerticalCollision({0, 1, 0}, 2, point), HitSurface::Ceiling);
    EXPECT_EQ(point.y, 2.5f);

    // The ray from above hits both the box and the ground. The player stands on the ground.
    EXPECT_EQ(CheckVerticalCollisionNearPlayerPos({0, 0.2f, 0}, {0, 5, 0}, -9, point), HitSurface::Ground);
    EXPECT_EQ(point.y, 0);
    EXPECT_TRUE(GetVerticalCollisionSurfaceNormal({0, 5, 0}, -2, normal));
    EXPECT_EQ(normal, Vector3::Up());
}

TEST_F(QueriesTest, FindsGroundAndBarriers) {
    // An invisible wall at a distance of 4.5 m, and a visible one at 7.5 m. `isOnlyGround` leaves out invisible walls.
    AddBox({0, 1, 5}, {4, 2, 1}, "Ground_NoFlare");
    AddBox({0, 1, 8}, {4, 2, 1});
    const auto hitsGround = [&](float length, bool isOnlyGround) {
        return IsRaycastGround({0, 1, 0}, Vector3::Forward(), length, found, isOnlyGround);
    };
    EXPECT_TRUE(hitsGround(20, /*isOnlyGround=*/false));
    EXPECT_EQ(found->distance, 4.5f);
    EXPECT_TRUE(hitsGround(20, /*isOnlyGround=*/true));
    EXPECT_EQ(found->distance, 7.5f);
    EXPECT_TRUE(hitsGround(7.5f, /*isOnlyGround=*/true)) << "the ray should just reach the wall";
    EXPECT_EQ(found, nullptr) << "should only return hits that are closer than the ray's length";
    EXPECT_FALSE(hitsGround(7, /*isOnlyGround=*/true));

    // This function returns the hit that is nearest to the player, not to the start of the ray. The player is behind
    // the second wall.
    EXPECT_TRUE(IsTransferRaycastGround({0, 1, 0}, {0, 1, 9}, Vector3::Forward(), 5, found));
    EXPECT_EQ(found->distance, 7.5f);

    // The walls reach to x = 2. A sphere also touches them from slightly beyond their edge.
    EXPECT_TRUE(IsRaycastBarrier({0, 1, 0}, Vector3::Forward(), 5));
    EXPECT_FALSE(IsRaycastBarrier({2.05f, 1, 0}, Vector3::Forward(), 20));
    EXPECT_TRUE(IsSphereCastBarrier({2.05f, 1, 0}, 0.1f, Vector3::Forward(), 20));

    GameEntity& actor = AddActor({0, 0, 3}, kOwnCamp);
    EXPECT_TRUE(IsRaycastAny({0, 1, 0}, Vector3::Forward(), 20, target));
    EXPECT_EQ(target, &actor);
    EXPECT_TRUE(IsRaycastAny({1, 1, 0}, Vector3::Forward(), 20, target));
    EXPECT_EQ(target, nullptr) << "a wall has no entity";
}

TEST_F(QueriesTest, AimingRespectsCamps) {
    // A teammate stands between the shooter and the enemy. The body of the enemy starts at z = 5.75.
    constexpr int32_t kHostileToAll = 0;
    GameEntity& shooter = AddActor({0, 0, 0}, kOwnCamp);
    GameEntity& friendly = AddActor({0, 0, 2}, kOwnCamp);
    GameEntity& enemy = AddActor({0, 0, 6}, kEnemies);
    const Vector3 from{0, 1, 0.1f};
    const auto aim = [&](int32_t camp, bool isIgnoreCamp = false) {
        found = InAimingScope(from, Vector3::Forward(), camp, &shooter, target, isIgnoreCamp);
        return target;
    };
    EXPECT_EQ(aim(kOwnCamp), &enemy);
    EXPECT_NEAR(found->point.z, 5.75f, 0.0001f);
    EXPECT_EQ(aim(kOwnCamp, /*isIgnoreCamp=*/true), &friendly);
    friendly.actorDataComponent()->actorType = PbProtocol::EActorType_SceneInteractionItem;
    EXPECT_EQ(aim(kOwnCamp, /*isIgnoreCamp=*/true), &enemy) << "an item of the own camp should never be hit";
    friendly.actorDataComponent()->Camp = kHostileToAll;
    EXPECT_EQ(aim(kHostileToAll), &friendly);
    friendly.stateComponent()->AddState(State::Dead);
    EXPECT_EQ(aim(kOwnCamp), &enemy) << "dead actors should not be hit";

    // A wall protects the enemy, but not from shooters in the state `XRay`.
    AddBox({0, 1, 4}, {4, 2, 0.5f});
    EXPECT_EQ(aim(kOwnCamp), nullptr);
    EXPECT_EQ(found->point.z, 3.75f);
    shooter.stateComponent()->AddState(State::XRay);
    EXPECT_EQ(aim(kOwnCamp), &enemy);
    EXPECT_NEAR(found->point.z, 5.75f, 0.0001f) << "should return the hit on the actor, not on the wall";

    // A thick shot (with a radius of 0.2 m) passes through the wall even without this state. The wall only stops it if
    // there is no shooter.
    shooter.stateComponent()->RemoveState(State::XRay);
    found = InAimingScopeSphereCast(from, Vector3::Forward(), 20, 0.2f, kOwnCamp, &shooter, target);
    EXPECT_EQ(target, &enemy);
    found = InAimingScopeSphereCast(from, Vector3::Forward(), 20, 0.2f, kOwnCamp, nullptr, target);
    EXPECT_EQ(target, nullptr);
}

TEST_F(QueriesTest, ThickShotHitsTargetAtItsStart) {
    GameEntity& shooter = AddActor({30, 0, 0}, kOwnCamp);
    GameEntity& near = AddActor({30, 0, 0.4f}, kEnemies);
    AddActor({30, 0, 4}, kEnemies);
    found = InAimingScopeSphereCast({30, 1, 0.3f}, Vector3::Forward(), /*maxDist=*/20, /*radius=*/0.2f, kOwnCamp,
                                    &shooter, target);
    EXPECT_EQ(target, &near);
    EXPECT_EQ(found->point, (Vector3{30, 1, 0.3f}));
}

TEST_F(QueriesTest, OverlapsFindVisibleEnemies) {
    constexpr int32_t kNoCamp = -1;
    GameEntity& source = AddActor({0, 0, 0}, kOwnCamp);
    GameEntity& visible = AddActor({0, 0, 3}, kEnemies);
    // The models of actors can be on two layers. Both are searched.
    GameEntity& behindWall = AddActor({3, 0, 0}, kEnemies, "Player_NoCollision");
    AddActor({0, 0, -3}, kOwnCamp);
    GameEntity& outsider = AddActor({-3, 0, 0}, kNoCamp);
    AddBox({2, 1, 0}, {0.2f, 3, 3});
    using ::testing::ElementsAre, ::testing::UnorderedElementsAre;
    EXPECT_THAT(OverlapSphereWithPlayer({0, 1, 0}, 4, kOwnCamp), ElementsAre(&visible));
    EXPECT_THAT(OverlapSphereWithPlayerNotReturn({0, 1, 0}, 4, kOwnCamp), UnorderedElementsAre(&visible, &outsider))
        << "should also find actors without a camp";

    // A capsule 4 m to the right, towards the wall.
    source.transformComponent()->SetForward({1, 0, 0});
    EXPECT_TRUE(OverlapCapsuleWithPlayer({0, 1, 0}, 4, 0.5f, kOwnCamp, source, /*throughWall=*/false).empty());
    EXPECT_THAT(OverlapCapsuleWithPlayer({0, 1, 0}, 4, 0.5f, kOwnCamp, source, /*throughWall=*/true),
                ElementsAre(&behindWall));
}

TEST_F(QueriesTest, PveAimChoosesBestTarget) {
    GameEntity& source = AddActor({0, 0, 0}, kOwnCamp);
    // The positions of two enemies. The player is at the origin and looks along z.
    constexpr float kRadius = 12, kThreshold = 5;
    enum Choice { kNone, kFirst, kSecond };
    struct Case {
        Vector3 first, second;
        Choice chosen;
    };
    for (const Case& c : {
             Case{{0, 0, 6}, {3.9f, 0, 0.5f}, kSecond},  // Only the second is within the threshold.
             Case{{0, 0, 3}, {0, 0, 4}, kFirst},         // Both are within the threshold and ahead: the nearer one.
             Case{{0, 0, 9}, {6, 0, 1}, kFirst},         // Both are beyond the threshold: the one straight ahead.
             Case{{0, 0, -2}, {0, 0, 9}, kSecond},       // The first is behind the camera.
             Case{{0, 0, -2}, {0, 0, -3}, kNone},        // Both are.
         }) {
        GameEntity& first = AddActor(c.first, kEnemies);
        GameEntity& second = AddActor(c.second, kEnemies);
        const GameEntity* expected[] = {nullptr, &first, &second};
        EXPECT_EQ(OverlapSphereWithPlayerReturnOne({0, 1, 0}, Vector3::Forward(), kRadius, kOwnCamp, source, kThreshold,
                                                   /*camPos=*/{}),
                  expected[c.chosen]);
        for (GameEntity* actor : {&first, &second}) {
            SceneObject& model = actor->transformComponent()->GetRoot()->Object();
            actor->Destroy();
            model.DestroyImmediate();
        }
    }
}

TEST_F(QueriesTest, FanHitsFirstEnemyInIt) {
    GameEntity& source = AddActor({0, 0, 0}, kOwnCamp);
    GameEntity& enemy = AddActor({0, 0, 2.5f}, kEnemies);
    const PbProtocol::WeaponInfosData weapon{.fire_angle = 60, .shoot_range = 3};
    source.AddComponent<InitialWeaponComponent>()->weaponInfosData = &weapon;
    // If the range or angle is 0, the weapon's value is used.
    EXPECT_TRUE(InAimingScopeFan(source, enemy, 0, 0));
    EXPECT_FALSE(InAimingScopeFan(source, enemy, /*range=*/2, 0));
    EXPECT_FALSE(InAimingScopeFan(enemy, source, /*range=*/3, /*angel=*/60)) << "the source is behind the enemy";
    EXPECT_FALSE(InAimingScopeFan(source, source, 0, 0));

    GameEntity& friendly = AddActor({0, 0, 1.2f}, kOwnCamp);
    EXPECT_TRUE(InAimingScopeFan(source, enemy, 0, 0)) << "a teammate in between should not matter";
    constexpr int32_t kThirdCamp = 3;
    friendly.actorDataComponent()->Camp = kThirdCamp;
    EXPECT_FALSE(InAimingScopeFan(source, enemy, 0, 0)) << "another enemy is in between";
    friendly.transformComponent()->SetPosition({9, 0, 0});
    enemy.transformComponent()->SetPosition({0, 0.5f, 2});
    EXPECT_FALSE(InAimingScopeFan(source, enemy, 0, 0)) << "the enemy is more than 0.45 m higher";
}

TEST_F(QueriesTest, SectorAndBoxAreInFrontOfSource) {
    const Vector3 forward = Vector3::Forward();
    EXPECT_TRUE(IsInFanShapeOnXZ({}, {0, 9, -3}, forward, /*angle=*/360, /*range=*/3)) << "should ignore the height";
    EXPECT_TRUE(IsInFanShapeOnXZ({}, {1, 0, 2}, forward, /*angle=*/60, /*range=*/3));
    EXPECT_FALSE(IsInFanShapeOnXZ({}, {2, 0, 2}, forward, /*angle=*/60, /*range=*/3));

    // A box that is 2 m wide and 2 m high, and infinitely long.
    GameEntity& actor = AddActor({0.9f, 0.9f, 50}, kEnemies);
    const auto inBox = [&] {
        return CheckTargetInLineRegion(actor, {}, forward, Vector3::Up(), Vector3::Right(), {2, 2, 0});
    };
    EXPECT_TRUE(inBox());
    actor.transformComponent()->SetPosition({1.1f, 0, 5});
    EXPECT_FALSE(inBox()) << "should be too far to the right";
    actor.transformComponent()->SetPosition({0, 0, -1});
    EXPECT_FALSE(inBox()) << "should be behind the source";
}

TEST_F(QueriesTest, PositionsOnArcAreUsedForwardsAndBackwards) {
    // Four positions around a point, 20 degrees apart.
    const Vector3 centre{1, 0, 0};
    constexpr float kStartAngle = 10, kArc = 80, kRadius = 2;
    constexpr int kPositions = 4;
    const std::vector<float> clockwise{10, 30, 50, 70, 70, 50, 30, 10};
    const std::vector<float> counterclockwise{70, 50, 30, 10, 10, 30, 50, 70};
    for (const bool isClockwise : {false, true}) {
        const std::vector<float>& expected = isClockwise ? clockwise : counterclockwise;
        for (int count = 0; count < 8; ++count) {
            float angle;
            const Vector3 position =
                GetTargetPosInAroundRegion(angle, centre, /*forward=*/{0, 0, 9}, Vector3::Up(), kStartAngle, kArc,
                                           kRadius, count, kPositions, isClockwise);
            EXPECT_EQ(angle, expected[count]);
            const Vector3 direction = Quaternion::Euler(0, expected[count], 0) * Vector3::Forward();
            EXPECT_LT(Distance(position, centre + direction * kRadius), 1e-5f);
        }
    }
}

TEST_F(QueriesTest, BlastHitsHeadsNearItsCentreAndIsWeakFarAway) {
    PbProtocol::EActorPartType part;
    float ratio;
    for (const auto& [distance, expectedPart, expectedRatio] : {std::tuple{1.0f, PbProtocol::EActorPartType_Head, 1.0f},
                                                                {3.0f, PbProtocol::EActorPartType_Body, 1.0f},
                                                                {3.1f, PbProtocol::EActorPartType_Body, 0.4f}}) {
        BlastDamageCal({}, {distance, 0, 0}, /*innerRadius=*/1, /*normalRadius=*/3, /*reduceRatio=*/0.4f, part, ratio);
        EXPECT_EQ(part, expectedPart);
        EXPECT_EQ(ratio, expectedRatio);
    }
}

class ScreenTargetsTest : public BattleTest {
protected:
    ScreenTargetsTest() {
        InitConstants();
        Screen::SetSize(1920, 1080);
        BattleValues().ScreenCenter = {960, 540};
        SceneObject& eye = SceneObject::Create("camera");
        eye.SetTag(Camera::kMainTag);
        eye.AddComponent<Camera>().GetTransform().SetPosition({0, 0.5f, 0});
    }
    void Start() {
        StartManagers();
        StartBattle();
        player = &AddActor(1, {0, 0, 0}, kOwnCamp);
        player->AddComponent<InputComponent>();
    }
    GameEntity& AddActor(int32_t id, const Vector3& position, int32_t camp) {
        battle->world().GetSingleEntity().actorGroupComponent()->UpdateGroupData(id, id);
        return Quillory::AddActor(battle->world(), id, position, camp, "Player_Collision");
    }
    static bool Locked(const GameEntity& entity) { return entity.renderTransformComponent()->isLock; }

    GameEntity* player = nullptr;
};

TEST_F(ScreenTargetsTest, LocksOnToEnemiesNearScreenCentre) {
    Start();
    GameEntity& far = AddActor(2, {0, 0, 10}, kEnemies);
    GameEntity& near = AddActor(3, {0.2f, 0, 5}, kEnemies);
    // The player can't lock on to these.
    AddActor(4, {3, 0, 5}, kEnemies);   // Too far from the centre of the screen.
    AddActor(5, {0, 0, -5}, kEnemies);  // Behind the camera.
    AddActor(6, {0, 0, 4}, kOwnCamp);
    AddActor(7, {0, 0, 3}, kEnemies).stateComponent()->AddState(State::Dead);
    // Returns the number of targets up to 100 pixels from the centre of the screen.
    const auto search = [&](float distance, bool onlyNearest) {
        return OverlapScreenWithPlayerReturnCnt(*player, {0, 0.5f, 0}, distance, /*maxScreenDistance=*/100,
                                                /*bRayCastCheck=*/true, onlyNearest);
    };
    EXPECT_EQ(search(20, false), 2);
    EXPECT_EQ(search(20, true), 1);
    EXPECT_EQ(LastQuery().screenTargets[0], &near);
    EXPECT_EQ(search(20, true), 1);
    EXPECT_TRUE(Locked(near)) << "should lock on to the same target again";

    // The nearest target moves away from the centre of the screen.
    near.transformComponent()->SetPosition({9, 0, 5});
    EXPECT_EQ(search(20, true), 1);
    EXPECT_EQ(LastQuery().screenTargets[0], &far);
    EXPECT_TRUE(Locked(far) && !Locked(near));
    EXPECT_EQ(search(9, true), 0) << "the other one is 10 m away";
    AddBox({0, 0, 7}, {2, 2, 1});
    EXPECT_EQ(search(20, true), 0) << "should not lock on through a wall";
    player->RemoveComponent<InputComponent>();
    EXPECT_EQ(search(20, false), 0) << "only the local player can lock on";
}

}  // namespace Quillory
