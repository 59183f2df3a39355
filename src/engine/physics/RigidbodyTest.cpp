/*
 * Checks moving bodies by simulation: the tests build small scenes, let time pass through
 * `RunSeconds` or `RunFrames`, and compare positions and velocities with values from simple
 * mechanics or with a second body. Helpers in the fixture create upright actors, balls that can
 * roll, a floor and a wall, so that a test only adds what is special about it. Tests that steer or
 * watch a body step by step call `RunFrames(1, kStep)` in a loop. Scenes that are built repeatedly
 * at one place within a test are destroyed before the next round, because leftover bodies would
 * collide with the new ones.
 */
#include "engine/physics/Rigidbody.h"

#include "engine/math/Numbers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/SteadyForce.h"
#include "engine/physics/testing/PhysicsStage.h"
#include "engine/scene/Layers.h"

namespace Quillory {

// Actors keep the default locked rotation and so stay upright. Balls have it unlocked.
class RigidbodyTest : public PhysicsStage {
protected:
    static SceneObject& Add(const char* name, const char* layer, const Vector3& position) {
        SceneObject& object = SceneObject::Create(name);
        object.SetLayer(Layers::NameToLayer(layer));
        object.GetTransform().SetPosition(position);
        return object;
    }
    /// An actor 1.8 m high, whose position is between its feet.
    static Rigidbody& AddActor(const Vector3& position, const char* layer = "Player_Collision") {
        SceneObject& object = Add("actor", layer, position);
        auto& capsule = object.AddComponent<CapsuleCollider>();
        // The capsule is 1.8 m high, so a centre at 0.9 m puts its lower end at the position of
        // the object.
        capsule.SetCenter({0, 0.9f, 0});
        capsule.SetRadius(0.3f);
        capsule.SetHeight(1.8f);
        return object.AddComponent<Rigidbody>();
    }
    static void AddFloor() {
        // The top of the floor is at height 0, and it extends 10 m from the origin to each side.
        Add("floor", "Ground", {0, -0.5f, 0}).AddComponent<BoxCollider>().SetBox({}, {20, 1, 20});
    }

    enum class Wall { Solid, Trigger };
    /// Shoots an actor at a wall. Returns whether the wall has stopped it. Which layers collide is defined in
    /// Layers.cpp.
    bool IsStopped(const char* actorLayer, const char* wallLayer, Wall kind = Wall::Solid) {
        // At 100 m/s, a step of 1/15 s covers about 6.7 m, but the wall is only 0.05 m thick. A
        // test of the end positions alone would miss it.
        constexpr float kWallX = 2, kHalfWall = 0.025f, kActorRadius = 0.3f;
        // The wall reaches from 1 m below the actor's feet to 3 m above them, so the actor can't
        // pass over or under it.
        SceneObject& wall = Add("wall", wallLayer, {kWallX, 1, 0});
        // The wall is thinner than the distance that the actor covers in one physics step.
        wall.AddComponent<BoxCollider>().SetBox({}, {2 * kHalfWall, 4, 4});
        wall.GetComponent<Collider>()->SetTrigger(kind == Wall::Trigger);
        Rigidbody& actor = AddActor({0, 0, 0}, actorLayer);
        // There is no floor here. With gravity, the actor would fall by about 1.2 m in half a
        // second.
        actor.SetUseGravity(false);
        // In half a second, the actor would move by about 50 m.
        actor.SetVelocity({100, 0, 0});
        RunSeconds(0.5f);
        const float x = actor.Position().x;
        // Tests call this function several times. Without this cleanup, the next actor would also
        // meet the old wall.
        actor.Object().DestroyImmediate();
        wall.DestroyImmediate();
        // An actor that passes ends near 50 m, and one that is stopped near 2 - 0.025 - 0.3 =
        // 1.675 m, so any limit well between them works.
        if (x > 40) return false;
        EXPECT_NEAR(x, kWallX - kHalfWall - kActorRadius, 0.02f) << "should stop in front of the wall";
        return true;
    }

    /// A ball whose centre of mass isn't at the position of its object.
    static constexpr float kMass = 4, kRadius = 0.5f;
    // The ball's only collider lies 2 m above the object's position. This reveals code that
    // confuses the position with the centre of mass when it computes torques.
    static constexpr Vector3 kCentreOfMass{0, 2, 0};
    static Rigidbody& AddWeightlessBall() {
        Physics::SetGravity({});
        Rigidbody& ball = AddBall({});
        ball.GetComponent<SphereCollider>()->SetSphere(kCentreOfMass, kRadius);
        ball.SetMass(kMass);
        return ball;
    }

    // `PhysicsStage::Add` must be qualified, because the `Add` of this class hides it. Without
    // angular drag, the expected spin follows from the torque alone.
    static Rigidbody& AddBall(const Vector3& position) {
        auto& body =
            PhysicsStage::Add<SphereCollider>(position, "SceneCheck_Collider").Object().AddComponent<Rigidbody>();
        body.SetLockRotation(false);
        body.SetAngularDrag(0);
        return body;
    }
};

TEST_F(RigidbodyTest, FallFromThirtyMetresEndsOnFloor) {
    AddFloor();
    // The mesh spans 41 m to 59 m along the x axis, well away from the box, so each actor can land
    // on only one of them.
    Add("mesh", "Ground", {50, 0, 0})
        .AddComponent<MeshCollider>()
        .SetMesh({{-9, 0, -9}, {-9, 0, 9}, {9, 0, 9}, {9, 0, -9}}, {0, 1, 2, 0, 2, 3});
    // One actor falls onto a box, the other one onto a mesh.
    for (const float x : {0.0f, 50.0f}) {
        Rigidbody& actor = AddActor({x, 30, 0});
        // A fall of 30 m takes about 2.5 s. After 2 s the actor is still in the air, and the 4 s
        // that follow leave time to land and settle.
        RunSeconds(2);
        EXPECT_LT(actor.Velocity().y, -17) << "should reach nearly 2 s * 9.81 m/s^2 = 19.6 m/s";
        RunSeconds(4);
        EXPECT_LT(Distance(actor.Position(), {x, 0, 0}), 0.02f) << actor.Position().x << " " << actor.Position().y;
        EXPECT_LT(actor.Velocity().Length(), 0.1f);
        EXPECT_EQ(actor.GetTransform().Up(), Vector3::Up());
    }
}

TEST_F(RigidbodyTest, IsStoppedOnlyByCollidingLayers) {
    EXPECT_TRUE(IsStopped("Player_Collision", "Ground"));
    EXPECT_TRUE(IsStopped("Player_Collision", "Player_Collision"));
    EXPECT_TRUE(IsStopped("SceneCheck_Collider", "Ground"));

    EXPECT_FALSE(IsStopped("Player_Collision", "Player_NoCollision"));
    EXPECT_FALSE(IsStopped("SceneCheck_Collider", "Player_Collision"));
    EXPECT_FALSE(IsStopped("Player_Collision", "PoolItem"));
    // Same layers as in the first check, so only the trigger flag can make the difference.
    EXPECT_FALSE(IsStopped("Player_Collision", "Ground", Wall::Trigger));
}

TEST_F(RigidbodyTest, KinematicBodyStaysWhereItIsPut) {
    Rigidbody& actor = AddActor({0, 5, 0});
    actor.SetKinematic(true);
    // `AcceptsChange` refuses this without logging an error, since the body is kinematic.
    actor.SetVelocity({1, 0, 0});
    EXPECT_EQ(actor.Velocity(), Vector3()) << "a kinematic body has no velocity";
    RunSeconds(1);
    EXPECT_EQ(actor.Position(), (Vector3{0, 5, 0}));
    actor.SetPosition({3, 0, 0});
    RaycastHit hit;
    // No physics step runs between the move and this query, which must find the actor at its new
    // place nevertheless.
    EXPECT_TRUE(Physics::Raycast({3, 5, 0}, {0, -1, 0}, 10, {}, &hit));
    EXPECT_NEAR(hit.distance, 5 - 1.8f, 0.0001f) << "should hit the top of the actor, which is 1.8 m high";
}

TEST_F(RigidbodyTest, KinematicBodySupportsOthersUntilItFallsItself) {
    Rigidbody &lower = AddActor({3, 0, 0}), &upper = AddActor({3, 3, 0});
    lower.SetKinematic(true);
    RunSeconds(1);
    EXPECT_NEAR(upper.Position().y, 1.8f, 0.02f) << "should stand on the head of the lower actor";
    // This creates a new Bullet body with zero velocity. Nothing is below the actor, so in one
    // second at 1 m/s^2 it falls by 1 / 2 * 1^2 = 0.5 m.
    lower.SetKinematic(false);
    Physics::SetGravity({0, -1, 0});
    RunSeconds(1);
    EXPECT_NEAR(lower.Position().y, -0.5f, 0.05f) << "should have fallen for a second with the new gravity";
}

TEST_F(RigidbodyTest, NothingMovesWithoutAutoSimulation) {
    Rigidbody& actor = AddActor({0, 5, 0});
    RunSeconds(1);
    Physics::SetAutoSimulation(false);
    // The actor is already falling fast here, so the exact comparison below also shows that it
    // doesn't coast on.
    const Vector3 before = actor.Position();
    RunSeconds(1);
    EXPECT_EQ(actor.Position(), before);
}

TEST_F(RigidbodyTest, ShapeIncludesCollidersBelowUntilTheyAreDetached) {
    AddFloor();
    SceneObject& leg = Add("leg", "Ground", {0, 1, 0});
    leg.AddComponent<BoxCollider>().SetBox({}, {0.5f, 1, 0.5f});
    SceneObject& table = Add("table", "Default", {0, 2, 0});
    leg.GetTransform().SetParent(&table.GetTransform());
    // The table has no collider of its own. Its body gets its shape from the leg, which is a
    // descendant.
    table.AddComponent<Rigidbody>();
    RunSeconds(2);
    EXPECT_NEAR(table.GetTransform().Position().y, 1.5f, 0.02f) << "the leg ends 1.5 m below the table";

    leg.GetTransform().SetParent(nullptr);
    leg.GetTransform().SetPosition({5, 0.5f, 0});
    RunSeconds(1);
    EXPECT_LT(table.GetTransform().Position().y, 0) << "without the leg, the table should fall through the floor";
}

TEST_F(RigidbodyTest, DetachedColliderStopsItsFormerBody) {
    SceneObject& leg = Add("leg", "Ground", {5, 0.5f, 0});
    leg.AddComponent<BoxCollider>().SetBox({}, {0.5f, 1, 0.5f});
    SceneObject& table = Add("table", "Default", {5, 1.6f, 0});
    leg.GetTransform().SetParent(&table.GetTransform());
    table.AddComponent<Rigidbody>();
    // One step makes the leg part of the table's body before it is detached. Both fall a little,
    // so they are put back below.
    RunFrames(1, kStep);

    leg.GetTransform().SetParent(nullptr);
    leg.GetTransform().SetPosition({5, 0.5f, 0});
    table.GetTransform().SetPosition({5, 1.6f, 0});
    // The sphere's lowest point is at 1.35 m, above the top of the leg at 1 m. There is no floor,
    // so only the leg can stop the table.
    table.AddComponent<SphereCollider>().SetSphere({}, 0.25f);
    RunSeconds(1);
    EXPECT_NEAR(table.GetTransform().Position().y, 1 + 0.25f, 0.02f) << "the table should lie on the leg, 1 m high";
    EXPECT_EQ(leg.GetTransform().Position(), (Vector3{5, 0.5f, 0}));
}

TEST_F(RigidbodyTest, InnerEdgesOfMeshDontTripWalkingActor) {
    // Two actors walk in the same direction: one on a floor of many triangles, the other one on a single box.
    AddGrid({}, {.cellsPerSide = 60, .cellWidth = 2});
    // The top of the box is level with the mesh. In 150 steps of 1/15 s at 5 m/s, an actor walks
    // 50 m, less than the 60 m from the middle to the edge.
    AddBox({0, -0.5f, 200}, {120, 1, 120});
    for (const float yaw : {0.0f, 17.0f, 45.0f, 90.0f, 200.0f, 310.0f}) {
        Rigidbody &onMesh = AddActor({0.3f, 0, 0.1f}), &onBox = AddActor({0.3f, 0, 200.1f});
        for (int step = 0; step < 150; ++step) {
            for (Rigidbody* actor : {&onMesh, &onBox}) {
                // Keep the vertical speed. Overwriting it would cancel gravity and hide the upward
                // jolt that the first check below looks for.
                actor->SetVelocity(Quaternion::Euler(0, yaw, 0) * Vector3{0, actor->Velocity().y, 5});
            }
            RunFrames(1, kStep);
            ASSERT_LT(onMesh.Velocity().y, 0.1f) << yaw << " at " << step;
            ASSERT_NEAR(onMesh.Position().y, 0, 0.05f) << yaw << " at " << step;
        }
        // Shift the box's actor back by 200 m to compare the paths. This catches edges that slow
        // or divert the actor without lifting it.
        EXPECT_LT(Distance(onMesh.Position(), onBox.Position() - Vector3{0, 0, 200}), 0.5f) << yaw;
        onMesh.Object().DestroyImmediate();
        onBox.Object().DestroyImmediate();
    }
}

TEST_F(RigidbodyTest, CrateSlidesOverInnerEdgesAsFarAsFrictionAllows) {
    constexpr float kFloorFriction = 0.1f, kCrateFriction = 0.3f;
    AddGrid({}, {.cellsPerSide = 30, .cellWidth = 2}).SetFriction(kFloorFriction);
    BoxCollider& box = AddBox({0.3f, 0.5f, 0.1f}, Vector3::One(), "Scene_Item");
    box.SetFriction(kCrateFriction);
    auto& crate = box.Object().AddComponent<Rigidbody>();
    // Let the crate settle, so that it starts sliding from rest on the floor.
    RunSeconds(1);
    constexpr float kSpeed = 8, kGravity = 9.81f, kMeanFriction = (kFloorFriction + kCrateFriction) / 2;
    crate.SetVelocity({kSpeed, 0, 0});
    RunSeconds(5);
    // With a mean friction of 0.2, this is 64 / 3.924 = 16.3 m. Braking takes about 4.1 s, so 5 s
    // are enough.
    constexpr float kBrakingDistance = kSpeed * kSpeed / (2 * kMeanFriction * kGravity);
    EXPECT_LT(Distance(crate.Position(), {0.3f + kBrakingDistance, 0.5f, 0.1f}), 0.6f) << crate.Position().x;
}

TEST_F(RigidbodyTest, BallRollsDownRampUnlessRotationIsLocked) {
    const Quaternion slope = Quaternion::Euler(20, 0, 0);
    AddBox(slope * Vector3{0, -0.5f, 0}, {20, 1, 60}).GetTransform().SetRotation(slope);
    // Offsets are rotated with the ramp, whose surface passes through the origin. Both balls
    // therefore start touching it, 3 m apart.
    Rigidbody &ball = AddBall(slope * Vector3{0, 0.5f, 0}), &locked = AddBall(slope * Vector3{3, 0.5f, 0});
    locked.SetLockRotation(true);
    constexpr float kSeconds = 2, kGravity = 9.81f, kRadius = 0.5f;
    RunFrames(30, kSeconds / 30);
    // A solid ball that rolls gains five sevenths of the speed that it would gain by sliding.
    const float speed = kSeconds * kGravity * std::sin(20 * kDegreesToRadians) * 5 / 7;
    // 2 * 9.81 * sin(20°) * 5 / 7 is about 4.8 m/s. Rolling without slipping then means 4.8 / 0.5
    // = 9.6 rad/s.
    EXPECT_NEAR(ball.Velocity().Length(), speed, 0.25f);
    EXPECT_NEAR(ball.AngularVelocity().x, speed / kRadius, 0.5f);
    EXPECT_GT(Angle(ball.GetTransform().Rotation(), {}), 10);
    EXPECT_LT(locked.Velocity().Length(), 0.01f) << "friction should hold a ball that can't roll";
}

TEST_F(RigidbodyTest, BouncesAccordingToColliderAndComesToRest) {
    // The ball has a radius of 0.5 m, so it falls 5 m.
    constexpr float kDrop = 5, kRadius = 0.5f, kBounce = 0.7f, kGravity = 9.81f;
    AddGrid({}, {.cellsPerSide = 2, .cellWidth = 2});
    Rigidbody& ball = AddBall({0.3f, kRadius + kDrop, 0.4f});
    ball.GetComponent<Collider>()->SetBounce(kBounce);
    // The highest speed upwards, which is that after the first bounce.
    float fastest = 0;
    for (int step = 0; step < 150; ++step) {
        RunFrames(1, kStep);
        fastest = std::max(fastest, ball.Velocity().y);
    }
    const float speedAfterFall = std::sqrt(2 * kGravity * kDrop);
    // The ball lands at about 9.9 m/s and should leave at 6.9 m/s. Speeds are sampled once per
    // step, in which gravity alone changes them by 0.65 m/s, hence the wide tolerance.
    EXPECT_NEAR(fastest, kBounce * speedAfterFall, 0.8f);
    EXPECT_LT(Distance(ball.Position(), {0.3f, kRadius, 0.4f}), 0.05f);
}

TEST_F(RigidbodyTest, ForceLastsForOneStep) {
    Rigidbody& ball = AddWeightlessBall();
    ball.AddForceAtPosition({8, 0, 0}, kCentreOfMass, ForceMode::Impulse);
    EXPECT_EQ(ball.Velocity(), (Vector3{8 / kMass, 0, 0}));
    // In one step of 1/15 s, this force takes away the momentum of 8 again.
    ball.AddForce({-120, 0, 0});
    // The force changes the velocity by 120 / 4 / 15 = 2 m/s per step. If it lasted longer than
    // one step, the ball would end up moving backwards.
    RunFrames(3, kStep);
    EXPECT_EQ(ball.Velocity(), Vector3());
    EXPECT_EQ(ball.AngularVelocity(), Vector3());
}

TEST_F(RigidbodyTest, OppositeImpulsesTurnBodyAboutCentreOfMass) {
    Rigidbody& ball = AddWeightlessBall();
    const Vector3 topOfBall = kCentreOfMass + Vector3{0, kRadius, 0};
    ball.AddForceAtPosition({0, 0, 1}, topOfBall, ForceMode::Impulse);
    // This cancels the momentum of the first impulse but not its torque, which is 0.5 * 1 about
    // the centre of mass. The spin is 0.5 / 0.4 = 1.25 rad/s.
    ball.AddForce({0, 0, -1}, ForceMode::Impulse);
    RunSeconds(1);
    constexpr float kInertiaOfBall = 0.4f * kMass * kRadius * kRadius;
    EXPECT_NEAR(ball.AngularVelocity().x, kRadius * 1 / kInertiaOfBall, 0.001f);
    // The object's own position circles around the centre of mass, so compare the centre instead.
    EXPECT_LT(Distance(ball.GetTransform().TransformPoint(kCentreOfMass), kCentreOfMass), 0.001f) << "should not move";
}

TEST_F(RigidbodyTest, SteadyForceAcceleratesInEachStep) {
    Rigidbody& ball = AddWeightlessBall();
    ball.Object().AddComponent<SteadyForce>().force = {0, 8, 0};
    constexpr int kStepsPerSecond = 15;
    RunFrames(kStepsPerSecond, kStep);
    // Each step adds 8 / 4 / 15 = 0.13 m/s, which makes 2 m/s after 15 steps. A force applied just
    // once would stop at 0.13 m/s.
    EXPECT_NEAR(ball.Velocity().y, 8 / kMass, 0.001f);
}

TEST_F(RigidbodyTest, RejectsInvalidForce) {
    AddWeightlessBall().AddForce({std::nanf(""), 0, 0});
    // `AddForce` returns after the failed check, before the force reaches the sums, so there is
    // exactly one message.
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(RigidbodyTest, BallRestsOnFloorAfterEachChangeOfRadius) {
    AddFloor();
    SceneObject& ball = Add("ball", "Default", {0, 2, 0});
    auto& form = ball.AddComponent<SphereCollider>();
    ball.AddComponent<Rigidbody>();
    for (const float radius : {0.1f, 1.0f, 0.3f}) {
        // This is longer than one step of 1/15 s, so the simulation has used the previous shape
        // before it changes.
        RunSeconds(0.1f);
        // Change the radius twice between two physics steps. The query creates the collision shape for the first
        // radius. The shape for the second one may get the same address, but must not be mistaken for the first.
        form.SetSphere({}, 0.5f);
        Physics::Raycast({}, {0, 1, 0}, 1, {});
        form.SetSphere({}, radius);
        ball.GetTransform().SetPosition({0, 2, 0});
        RunSeconds(3);
        // The ball rests with its centre one radius above the floor. With the intermediate shape,
        // it would rest at 0.5 m, which matches none of the radii.
        EXPECT_NEAR(ball.GetTransform().Position().y, radius, 0.02f);
    }
}

}  // namespace Quillory
