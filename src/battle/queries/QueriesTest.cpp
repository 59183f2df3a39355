/*
 * Checks the battle queries against small scenes whose distances can be worked out by hand.
 * Fixtures build the scene from boxes and actors, then tests call a query and compare the returned
 * hit, entity or flag with the expected geometry. `QueriesTest` and the fixtures derived from it
 * use a bare `WorldModule`, while `ScreenTargetsTest` starts a battle because the lock-on search
 * reads the camera and the actor list from it. Hits that are returned as pointers lie in the
 * shared `LastQuery()` buffer, so a test has to check them before it makes the next query.
 */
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

using ::testing::ElementsAre;

/// The shooter or source of a query belongs to `kOwnCamp`.
static constexpr int32_t kOwnCamp = 1, kEnemies = 2;

// The position is the centre of the box and the size is its full extent. A box at z = 5 that is 1
// m deep therefore has its front at z = 4.5, which is how the expected distances in the tests are
// derived.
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
    // The tests change these components later: `Camp` to turn an actor into a foe, the state to
    // add `Dead` or `XRay`. The render component holds the `isLock` flag that the lock-on search
    // sets.
    entity.AddComponent<ActorDataComponent>()->Camp = camp;
    entity.AddComponent<StateComponent>();
    entity.AddComponent<TagCanBeHurtComponent>();
    entity.AddComponent<RenderTransformComponent>();
    SceneObject& model = AddBox(position, {0.5f, 1.8f, 0.5f}, layer);
    // `AddBox` centres the collider on the position, which would sink half of the body into the
    // ground. Moving its centre up by half the height, 0.9 m, makes it span 0 to 1.8 m above the
    // feet.
    model.GetComponent<BoxCollider>()->SetBox({0, 0.9f, 0}, {0.5f, 1.8f, 0.5f});
    SceneObject::Create("Middle", &model.GetTransform()).GetTransform().SetLocalPosition({0, 0.9f, 0});
    entity.AddComponent<TransformComponent>()->SetTransform(model);
    return entity;
}

/// A map with ground at height 0 and actors on it.
class QueriesTest : public GameTest {
protected:
    // The ground box is 1 m thick and its centre is at -0.5, so that its top is exactly at height
    // 0. Derived fixtures can add actors in their member initializers, since this constructor has
    // finished by then.
    QueriesTest() {
        InitConstants();
        AddBox({0, -0.5f, 0}, {100, 1, 100});
    }

    GameEntity& AddActor(const Vector3& position, int32_t camp, const char* layer = "Player_Collision") {
        // The qualified name is needed because this method hides the function of the same name.
        // Ids start at 1, as the counter is incremented first; `InAimingScopeFan` rejects a target
        // with index 0.
        return Quillory::AddActor(world, ++mIds, position, camp, layer);
    }

    WorldModule world;
    // Output arguments of the queries. `found` points into the shared query buffer, so the next
    // ray or sphere cast changes what it refers to.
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
    // A screen wider than 16:9 keeps the height of 1080: 1080 * 2436 / 1125 = 2338.56, of which
    // the fraction is dropped. A narrower one keeps the width of 1920: 1920 * 768 / 1024 = 1440.
    for (const Case& c : {Case{2436, 1125, 2338, 1080}, {1024, 768, 1920, 1440}, {1280, 720, 1920, 1080}}) {
        Screen::SetSize(c.width, c.height);
        // The canvas changes with the screen. Further calls of `InitConstants` must not change it again.
        for (int calls = 0; calls < 2; ++calls) {
            // In the first pass, this runs before `InitConstants` is called for the new size, so
            // the change of the screen alone must have updated the canvas.
            EXPECT_EQ(BattleValues().OriginalResolutionWidth, c.canvasWidth);
            EXPECT_EQ(BattleValues().OriginalResolutionHeight, c.canvasHeight);
            InitConstants();
        }
    }
}

TEST_F(QueriesTest, ActorCloseToGroundIsGrounded) {
    // The ground is at a height of 0. An actor up to 0.3 m above it counts as standing on it.
    RaycastHit hit;
    EXPECT_TRUE(IsOnGrounded({0, 0.25f, 0}, hit));
    EXPECT_FALSE(IsOnGrounded({0, 0.35f, 0}, hit));
    // The ray starts above the position, so it still meets the surface when the feet have sunk
    // 0.15 m into the ground.
    EXPECT_TRUE(IsOnGrounded({0, -0.15f, 0}, hit));
    EXPECT_FALSE(IsOnGrounded({0, 199.9f, 0}, hit));
    EXPECT_FALSE(IsOnGrounded({0, 300, 0}, hit));
    // The previous calls filled `hit`. The ray from 300 m finds nothing, so what remains is the
    // empty hit that `IsOnGrounded` stores before it casts.
    EXPECT_EQ(hit.distance, 0) << "should clear the last hit";
}

TEST_F(QueriesTest, VerticalRayFindsGroundAndCeiling) {
    const Vector3 from{0, 1, 0};
    Vector3 point;
    EXPECT_EQ(CheckVerticalCollision(from, -2, point), HitSurface::Ground);
    // A delta of 0 gives a downward ray without length. The point must be reset as well, because
    // the call before stored a position in it.
    EXPECT_EQ(CheckVerticalCollision(from, 0, point), HitSurface::Nothing);
    EXPECT_EQ(point, Vector3());
    constexpr float kBottomOfBox = 2.5f;
    AddBox({0, kBottomOfBox + 0.5f, 0}, {1, 1, 1});
    // The ray leads from y = 1 to y = 3 and meets the underside of the box at 2.5. A hit above the
    // start counts as a ceiling.
    EXPECT_EQ(CheckVerticalCollision(from, 2, point), HitSurface::Ceiling);
    EXPECT_EQ(point.y, kBottomOfBox);
}

TEST_F(QueriesTest, RayFromAboveFindsGroundNearestToPlayer) {
    // The ray hits both the box and the ground. The player stands on the ground.
    AddBox({0, 3, 0}, {1, 1, 1});
    Vector3 point, normal;
    // The ray from y = 5 meets the top of the box at 3.5 and the ground at 0. Their height
    // differences to the player at 0.2 are 3.3 and 0.2, so the ground wins although the box is
    // nearer to the start of the ray.
    EXPECT_EQ(CheckVerticalCollisionNearPlayerPos({0, 0.2f, 0}, {0, 5, 0}, -9, point), HitSurface::Ground);
    EXPECT_EQ(point.y, 0);
    // This ray starts 0.3 m above the position, at 5.3, and ends at 3.3. It reaches the top of the
    // box at 3.5, but not the ground.
    EXPECT_TRUE(GetVerticalCollisionSurfaceNormal({0, 5, 0}, -2, normal));
    EXPECT_EQ(normal, Vector3::Up());
}

/// An invisible wall at a distance of 4.5 m, and a visible one at 7.5 m. Both reach to x = 2.
class WallQueriesTest : public QueriesTest {
protected:
    static constexpr Vector3 kFrom{0, 1, 0};

    WallQueriesTest() {
        AddBox({0, 1, 5}, {4, 2, 1}, "Ground_NoFlare");
        AddBox({0, 1, 8}, {4, 2, 1});
    }
};

TEST_F(WallQueriesTest, GroundQueryCanIgnoreInvisibleWalls) {
    const auto hitsGround = [&](float length, bool isOnlyGround) {
        // The result is true if the ray touches anything, while `found` is set separately and can
        // stay null. The checks below therefore look at both.
        return IsRaycastGround(kFrom, Vector3::Forward(), length, found, isOnlyGround);
    };
    EXPECT_TRUE(hitsGround(20, /*isOnlyGround=*/false));
    EXPECT_EQ(found->distance, 4.5f);
    EXPECT_TRUE(hitsGround(20, /*isOnlyGround=*/true));
    EXPECT_EQ(found->distance, 7.5f);
    // The limit is exclusive: the squared distance 56.25 isn't below 7.5 * 7.5, so the ray has a
    // hit but no hit is chosen.
    EXPECT_TRUE(hitsGround(7.5f, /*isOnlyGround=*/true)) << "the ray should just reach the wall";
    EXPECT_EQ(found, nullptr) << "should only return hits that are closer than the ray's length";
    EXPECT_FALSE(hitsGround(7, /*isOnlyGround=*/true));
}

TEST_F(WallQueriesTest, TransferQueryReturnsHitNearestToPlayer) {
    const Vector3 playerBehindSecondWall{0, 1, 9};
    // The ray is cast over twice the given 5 m, which is why it gets to the second wall. Seen from
    // the player at z = 9, the walls' hits are 4.5 m and 1.5 m away; both are within 5 m, and the
    // nearer one is chosen.
    EXPECT_TRUE(IsTransferRaycastGround(kFrom, playerBehindSecondWall, Vector3::Forward(), 5, found));
    EXPECT_EQ(found->distance, 7.5f);
}

TEST_F(WallQueriesTest, SphereTouchesWallFromBeyondItsEdge) {
    const Vector3 beyondEdge{2.05f, 1, 0};
    // With a length of 5 m, the ray can only meet the invisible wall, so this also shows that such
    // walls count as barriers.
    EXPECT_TRUE(IsRaycastBarrier(kFrom, Vector3::Forward(), 5));
    // The walls end at x = 2. A ray at x = 2.05 misses them by 0.05 m, while a sphere with a
    // radius of 0.1 m overlaps their edge.
    EXPECT_FALSE(IsRaycastBarrier(beyondEdge, Vector3::Forward(), 20));
    EXPECT_TRUE(IsSphereCastBarrier(beyondEdge, 0.1f, Vector3::Forward(), 20));
}

TEST_F(WallQueriesTest, RayReturnsEntityOnlyForActors) {
    GameEntity& actor = AddActor({0, 0, 3}, kOwnCamp);
    EXPECT_TRUE(IsRaycastAny(kFrom, Vector3::Forward(), 20, target));
    EXPECT_EQ(target, &actor);
    // The actor's body reaches to x = 0.25, so a ray at x = 1 passes it and meets the wall. The
    // call returns true, but must reset `target`, which still holds the actor from the previous
    // call.
    EXPECT_TRUE(IsRaycastAny({1, 1, 0}, Vector3::Forward(), 20, target));
    EXPECT_EQ(target, nullptr) << "a wall has no entity";
}

/// A teammate stands between the shooter and an enemy. The body of the enemy starts at z = 5.75.
class AimingTest : public QueriesTest {
protected:
    static constexpr float kEnemyZ = 5.75f;
    // This point is inside the shooter's own body, which extends from z = -0.25 to 0.25. The
    // shooter must not be returned as the target.
    static constexpr Vector3 kFrom{0, 1, 0.1f};

    // Writes both results to the fixture: `target` is the entity that was hit, and `found` the hit
    // itself, which can be set even if there is no target.
    GameEntity* Aim(int32_t camp, bool isIgnoreCamp = false) {
        found = InAimingScope(kFrom, Vector3::Forward(), camp, &shooter, target, isIgnoreCamp);
        return target;
    }
    /// Fires a thick shot.
    GameEntity* AimSphere(GameEntity* from) {
        found = InAimingScopeSphereCast(kFrom, Vector3::Forward(), 20, /*radius=*/0.2f, kOwnCamp, from, target);
        return target;
    }
    // The wall's front is at z = 3.75, behind the teammate at 2 and in front of the enemy at 6.
    static void AddWall() { AddBox({0, 1, 4}, {4, 2, 0.5f}); }

    GameEntity& shooter = AddActor({0, 0, 0}, kOwnCamp);
    GameEntity& friendly = AddActor({0, 0, 2}, kOwnCamp);
    GameEntity& enemy = AddActor({0, 0, 6}, kEnemies);
};

TEST_F(AimingTest, ShotsPassThroughTeammates) {
    EXPECT_EQ(Aim(kOwnCamp), &enemy);
    EXPECT_NEAR(found->point.z, kEnemyZ, 0.0001f);
    // Ignoring the camp means that the shot no longer passes through the teammate, whose body is
    // nearer than the enemy's.
    EXPECT_EQ(Aim(kOwnCamp, /*isIgnoreCamp=*/true), &friendly);
}

TEST_F(AimingTest, ItemsOfOwnCampAreNeverHit) {
    friendly.actorDataComponent()->actorType = PbProtocol::EActorType_SceneInteractionItem;
    // The flag made a teammate a valid target in the previous test. An interaction item of the own
    // camp is skipped in spite of it.
    EXPECT_EQ(Aim(kOwnCamp, /*isIgnoreCamp=*/true), &enemy);
}

TEST_F(AimingTest, ActorsWithoutCampAreHostileToAll) {
    constexpr int32_t kHostileToAll = 0;
    friendly.actorDataComponent()->Camp = kHostileToAll;
    // Shooter and target have the same camp here, which would normally make them teammates. Camp 0
    // is the exception.
    EXPECT_EQ(Aim(kHostileToAll), &friendly);
    friendly.stateComponent()->AddState(State::Dead);
    EXPECT_EQ(Aim(kOwnCamp), &enemy) << "dead actors should not be hit";
}

TEST_F(AimingTest, WallProtectsEnemyExceptFromXRay) {
    AddWall();
    EXPECT_EQ(Aim(kOwnCamp), nullptr);
    // A blocked shot has no target but still returns a hit, namely the one on the front of the
    // wall.
    EXPECT_EQ(found->point.z, 3.75f);
    shooter.stateComponent()->AddState(State::XRay);
    EXPECT_EQ(Aim(kOwnCamp), &enemy);
    EXPECT_NEAR(found->point.z, kEnemyZ, 0.0001f) << "should return the hit on the actor, not on the wall";
}

TEST_F(AimingTest, WallOnlyStopsThickShotsWithoutShooter) {
    AddWall();
    // Passing the shooter is enough to let the thick shot through the wall, without the `XRay`
    // state that `InAimingScope` needs for this.
    EXPECT_EQ(AimSphere(&shooter), &enemy);
    EXPECT_EQ(AimSphere(nullptr), nullptr);
}

TEST_F(QueriesTest, ThickShotHitsTargetAtItsStart) {
    GameEntity& shooter = AddActor({30, 0, 0}, kOwnCamp);
    GameEntity& near = AddActor({30, 0, 0.4f}, kEnemies);
    AddActor({30, 0, 4}, kEnemies);
    // The sphere covers z = 0.1 to 0.5 at its start. It overlaps the shooter, whose body ends at
    // 0.25, as well as the near enemy, whose body starts at 0.15. The enemy must be chosen, and
    // the point of such a hit is the start of the cast.
    found = InAimingScopeSphereCast({30, 1, 0.3f}, Vector3::Forward(), /*maxDist=*/20, /*radius=*/0.2f, kOwnCamp,
                                    &shooter, target);
    EXPECT_EQ(target, &near);
    EXPECT_EQ(found->point, (Vector3{30, 1, 0.3f}));
}

/// Actors around the source, at a distance of 3 m: a visible enemy, an enemy behind a wall, a teammate, and an actor
/// without a camp.
class OverlapsTest : public QueriesTest {
protected:
    static constexpr Vector3 kCentre{0, 1, 0};
    static constexpr int32_t kNoCamp = -1;

    // The members below are initialized before this body runs, so the teammate gets the last id.
    // The wall spans x = 1.9 to 2.1 and z = -1.5 to 1.5, so it covers the enemy at x = 3 but not
    // the actors on the z axis.
    OverlapsTest() {
        AddActor({0, 0, -3}, kOwnCamp);
        AddBox({2, 1, 0}, {0.2f, 3, 3});
    }

    GameEntity& source = AddActor({0, 0, 0}, kOwnCamp);
    GameEntity& visible = AddActor({0, 0, 3}, kEnemies);
    // The models of actors can be on two layers. Both are searched.
    GameEntity& behindWall = AddActor({3, 0, 0}, kEnemies, "Player_NoCollision");
    GameEntity& withoutCamp = AddActor({-3, 0, 0}, kNoCamp);
};

TEST_F(OverlapsTest, SphereFindsVisibleEnemies) {
    // All four actors around the source are within the radius of 4 m. The wall, the missing camp
    // and the shared camp each rule out one of them.
    EXPECT_THAT(OverlapSphereWithPlayer(kCentre, 4, kOwnCamp), ElementsAre(&visible));
    EXPECT_THAT(OverlapSphereWithPlayerNotReturn(kCentre, 4, kOwnCamp),
                ::testing::UnorderedElementsAre(&visible, &withoutCamp))
        << "this query should also find actors without a camp";
}

TEST_F(OverlapsTest, CapsuleCanReachThroughWall) {
    // The capsule is as long as 4 m, and leads from the source to the wall.
    source.transformComponent()->SetForward({1, 0, 0});
    // Turning the source towards +x points the capsule at the enemy behind the wall. The visible
    // enemy on the z axis is then outside its radius of 0.5 m.
    EXPECT_TRUE(OverlapCapsuleWithPlayer(kCentre, 4, 0.5f, kOwnCamp, source, /*throughWall=*/false).empty());
    EXPECT_THAT(OverlapCapsuleWithPlayer(kCentre, 4, 0.5f, kOwnCamp, source, /*throughWall=*/true),
                ElementsAre(&behindWall));
}

/// The player is at the origin and looks along z. Aiming chooses one of two enemies.
class PveAimTest : public QueriesTest {
protected:
    static constexpr float kThreshold = 5;

    GameEntity* Aim() {
        return OverlapSphereWithPlayerReturnOne({0, 1, 0}, Vector3::Forward(), /*radius=*/12, kOwnCamp, source,
                                                kThreshold, /*camPos=*/{});
    }

    GameEntity& source = AddActor({0, 0, 0}, kOwnCamp);
};

TEST_F(PveAimTest, PrefersEnemyWithinThreshold) {
    AddActor({0, 0, kThreshold + 1}, kEnemies);
    // This enemy is about 3.9 m away but some 83 degrees off the view direction. It still beats
    // the one straight ahead at 6 m, because being within the threshold of 5 m counts more than
    // the angle.
    const GameEntity& within = AddActor({3.9f, 0, 0.5f}, kEnemies);
    EXPECT_EQ(Aim(), &within);
}

TEST_F(PveAimTest, PrefersNearerEnemyWithinThreshold) {
    const GameEntity& nearer = AddActor({0, 0, 3}, kEnemies);
    AddActor({0, 0, 4}, kEnemies);
    EXPECT_EQ(Aim(), &nearer);
}

// Both enemies are beyond 5 m, so the direction decides: the one 9 m straight ahead beats the one
// about 6.1 m away that is roughly 80 degrees to the side.
TEST_F(PveAimTest, PrefersEnemyStraightAheadBeyondThreshold) {
    const GameEntity& ahead = AddActor({0, 0, 9}, kEnemies);
    AddActor({6, 0, 1}, kEnemies);
    EXPECT_EQ(Aim(), &ahead);
}

TEST_F(PveAimTest, IgnoresEnemiesBehindCamera) {
    AddActor({0, 0, -2}, kEnemies);
    AddActor({0, 0, -3}, kEnemies);
    // Both enemies are within the threshold, so they would be preferred to the one at 9 m if those
    // behind the camera weren't left out first.
    EXPECT_EQ(Aim(), nullptr);
    const GameEntity& ahead = AddActor({0, 0, 9}, kEnemies);
    EXPECT_EQ(Aim(), &ahead);
}

/// The source has a weapon that hits enemies in a fan of 60 degrees, up to 3 m away. There is one, 2.5 m away.
class FanTest : public QueriesTest {
protected:
    // The component refers to `mWeapon` in this fixture. That member is declared last, but it is
    // already initialized when the constructor body runs.
    FanTest() { source.AddComponent<InitialWeaponComponent>()->weaponInfosData = &mWeapon; }

    /// Passes the range and angle 0, so that the values of the weapon are used.
    bool IsHit(GameEntity& actor) { return InAimingScopeFan(source, actor, 0, 0); }

    GameEntity& source = AddActor({0, 0, 0}, kOwnCamp);
    GameEntity& enemy = AddActor({0, 0, 2.5f}, kEnemies);

private:
    const PbProtocol::WeaponInfosData mWeapon{.fire_angle = 60, .shoot_range = 3};
};

TEST_F(FanTest, HitsEnemyWithinRangeAndAngle) {
    // The sector starts 0.4 m behind the source, so the enemy at 2.5 m is 2.9 m from its tip, just
    // within the weapon's range of 3 m.
    EXPECT_TRUE(IsHit(enemy));
    EXPECT_FALSE(InAimingScopeFan(source, enemy, /*range=*/2, 0));
    // The enemy has no weapon component, so both range and angle must be given here; a value of 0
    // would cause a lookup of its weapon.
    EXPECT_FALSE(InAimingScopeFan(enemy, source, /*range=*/3, /*angel=*/60)) << "the source is behind the enemy";
    EXPECT_FALSE(IsHit(source));
}

TEST_F(FanTest, OnlyHitsFirstEnemy) {
    GameEntity& between = AddActor({0, 0, 1.2f}, kOwnCamp);
    // The ray meets the teammate first, but an actor in between blocks the shot only if it is an
    // enemy of the source. Changing its camp makes it one.
    EXPECT_TRUE(IsHit(enemy)) << "a teammate in between should not matter";
    constexpr int32_t kThirdCamp = 3;
    between.actorDataComponent()->Camp = kThirdCamp;
    EXPECT_FALSE(IsHit(enemy));
}

TEST_F(FanTest, MissesEnemyThatIsHigher) {
    constexpr float kMaxDifference = 0.45f;
    // At z = 2 the enemy is well within the sector, which ignores heights. The difference of 0.5 m
    // alone exceeds the limit.
    enemy.transformComponent()->SetPosition({0, kMaxDifference + 0.05f, 2});
    EXPECT_FALSE(IsHit(enemy));
}

TEST_F(QueriesTest, SectorIsInFrontOfSource) {
    const Vector3 forward = Vector3::Forward();
    // The target is directly behind the source and exactly at the range, so this also shows that a
    // full circle has no gap and that the range is inclusive.
    EXPECT_TRUE(IsInFanShapeOnXZ({}, {0, 9, -3}, forward, /*angle=*/360, /*range=*/3)) << "should ignore the height";
    // Half of the angle lies on either side of the forward direction. The first target is about
    // 26.6 degrees to the side, within 30; the second is at 45 degrees, although its distance of
    // 2.83 is within the range.
    EXPECT_TRUE(IsInFanShapeOnXZ({}, {1, 0, 2}, forward, /*angle=*/60, /*range=*/3));
    EXPECT_FALSE(IsInFanShapeOnXZ({}, {2, 0, 2}, forward, /*angle=*/60, /*range=*/3));
}

TEST_F(QueriesTest, InfinitelyLongBoxIsInFrontOfSource) {
    // The box extends 1 m to either side of its axis, so 0.9 is inside and 1.1 is outside. The
    // size of 0 along z sets no limit to its length, hence the actor at 50 m.
    GameEntity& actor = AddActor({0.9f, 0.9f, 50}, kEnemies);
    const Vector3 twoMetresWideAndHigh{2, 2, 0};
    const auto inBox = [&] {
        return CheckTargetInLineRegion(actor, {}, Vector3::Forward(), Vector3::Up(), Vector3::Right(),
                                       twoMetresWideAndHigh);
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
    // The step is 80 / 4 = 20 degrees, so the positions are at 10, 30, 50 and 70, and the end of
    // the arc at 90 isn't used.
    constexpr float kStartAngle = 10, kArc = 80, kRadius = 2;
    constexpr int kPositions = 4;
    const auto anglesOfPositions = [&](bool isClockwise) {
        std::vector<float> angles;
        for (int count = 0; count < 2 * kPositions; ++count) {
            float& angle = angles.emplace_back();
            // The forward vector has a length of 9 on purpose: the position must still be at the
            // given radius of 2 from the centre.
            const Vector3 position =
                GetTargetPosInAroundRegion(angle, centre, /*forward=*/{0, 0, 9}, Vector3::Up(), kStartAngle, kArc,
                                           kRadius, count, kPositions, isClockwise);
            const Vector3 direction = Quaternion::Euler(0, angle, 0) * Vector3::Forward();
            EXPECT_LT(Distance(position, centre + direction * kRadius), 1e-5f);
        }
        return angles;
    };
    // Counts 0 to 3 run along the arc and 4 to 7 run back, so the position at the turn occurs
    // twice in a row. Going counterclockwise starts at the other end.
    EXPECT_THAT(anglesOfPositions(/*isClockwise=*/true), ElementsAre(10, 30, 50, 70, 70, 50, 30, 10));
    EXPECT_THAT(anglesOfPositions(/*isClockwise=*/false), ElementsAre(70, 50, 30, 10, 10, 30, 50, 70));
}

TEST_F(QueriesTest, BlastHitsHeadsNearItsCentreAndIsWeakFarAway) {
    PbProtocol::EActorPartType part;
    float ratio;
    // Both radii are inclusive: a distance of exactly 1 still hits the head, and one of exactly 3
    // still does full damage. The reduced ratio starts beyond that.
    for (const auto& [distance, expectedPart, expectedRatio] : {std::tuple{1.0f, PbProtocol::EActorPartType_Head, 1.0f},
                                                                {3.0f, PbProtocol::EActorPartType_Body, 1.0f},
                                                                {3.1f, PbProtocol::EActorPartType_Body, 0.4f}}) {
        BlastDamageCal({}, {distance, 0, 0}, /*innerRadius=*/1, /*normalRadius=*/3, /*reduceRatio=*/0.4f, part, ratio);
        EXPECT_EQ(part, expectedPart);
        EXPECT_EQ(ratio, expectedRatio);
    }
}

// Runs the lock-on search in a started battle. The camera is at a height of 0.5 m, the same height
// above the feet at which the search aims, so an enemy straight ahead appears in the centre of the
// screen. At a screen height of 1080, the limit of 100 pixels is used unscaled.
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
    // Each test calls this before it adds actors, since `AddActor` needs the world of the running
    // battle. The input component is what makes the player the local one.
    void Start() {
        StartManagers();
        StartBattle();
        player = &AddActor(1, {0, 0, 0}, kOwnCamp);
        player->AddComponent<InputComponent>();
    }
    GameEntity& AddActor(int32_t id, const Vector3& position, int32_t camp) {
        // The search goes through the ids in the actor group rather than all entities of the
        // world, so an actor that isn't registered here would never be found.
        battle->world().GetSingleEntity().actorGroupComponent()->UpdateGroupData(id, id);
        return Quillory::AddActor(battle->world(), id, position, camp, "Player_Collision");
    }
    /// Locks on to targets, and returns their number. They must not be further than 100 pixels from the centre of the
    /// screen.
    int32_t CountTargets(float distance, bool onlyNearest = false) {
        return OverlapScreenWithPlayerReturnCnt(*player, {0, 0.5f, 0}, distance, /*maxScreenDistance=*/100,
                                                /*bRayCastCheck=*/true, onlyNearest);
    }
    static bool Locked(const GameEntity& entity) { return entity.renderTransformComponent()->isLock; }

    GameEntity* player = nullptr;
};

TEST_F(ScreenTargetsTest, LocksOnToEnemiesNearScreenCentre) {
    Start();
    AddActor(2, {0, 0, 10}, kEnemies);
    const GameEntity& near = AddActor(3, {0.2f, 0, 5}, kEnemies);
    // The player can't lock on to these.
    AddActor(4, {3, 0, 5}, kEnemies);   // Too far from the centre of the screen.
    AddActor(5, {0, 0, -5}, kEnemies);  // Behind the camera.
    AddActor(6, {0, 0, 4}, kOwnCamp);
    AddActor(7, {0, 0, 3}, kEnemies).stateComponent()->AddState(State::Dead);
    EXPECT_EQ(CountTargets(20), 2);
    // The teammate at 4 m and the dead enemy at 3 m are nearer than `near`, so they would win here
    // if they weren't filtered out.
    EXPECT_EQ(CountTargets(20, /*onlyNearest=*/true), 1);
    EXPECT_EQ(LastQuery().screenTargets[0], &near);
    // Repeating the search first unlocks the previous target and then locks the new one. In the
    // opposite order, a target that is found again would end up unlocked.
    EXPECT_EQ(CountTargets(20, /*onlyNearest=*/true), 1);
    EXPECT_TRUE(Locked(near)) << "should lock on to the same target again";
    player->RemoveComponent<InputComponent>();
    EXPECT_EQ(CountTargets(20), 0) << "only the local player can lock on";
}

TEST_F(ScreenTargetsTest, LocksOnToNextEnemyIfNearestOneMovesAway) {
    Start();
    const GameEntity& far = AddActor(2, {0, 0, 10}, kEnemies);
    const GameEntity& near = AddActor(3, {0.2f, 0, 5}, kEnemies);
    EXPECT_EQ(CountTargets(20, /*onlyNearest=*/true), 1);
    EXPECT_TRUE(Locked(near));
    near.transformComponent()->SetPosition({9, 0, 5});
    // The enemy that moved is now far from the centre of the screen. It isn't found any more, but
    // is still in `screenTargets[0]` from the last call, which is how the search can unlock it
    // when it finds the other one.
    EXPECT_EQ(CountTargets(20, /*onlyNearest=*/true), 1);
    EXPECT_EQ(LastQuery().screenTargets[0], &far);
    EXPECT_TRUE(Locked(far) && !Locked(near));
}

TEST_F(ScreenTargetsTest, DistanceAndWallsPreventLock) {
    Start();
    AddActor(2, {0, 0, 10}, kEnemies);
    EXPECT_EQ(CountTargets(20, /*onlyNearest=*/true), 1);
    EXPECT_EQ(CountTargets(9, /*onlyNearest=*/true), 0) << "the enemy is 10 m away";
    // The box covers z = 6.5 to 7.5 and reaches up to y = 1, so it blocks the line at a height of
    // 0.5 m between the camera and the enemy.
    AddBox({0, 0, 7}, {2, 2, 1});
    EXPECT_EQ(CountTargets(20, /*onlyNearest=*/true), 0) << "should not lock on through a wall";
}

}  // namespace Quillory
