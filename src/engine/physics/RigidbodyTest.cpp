#include "engine/physics/Rigidbody.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Layers.h"
#include "engine/physics/Physics.h"
#include "engine/testing/GameTest.h"
#include "engine/time/Time.h"

namespace Quillory {

class RigidbodyTest : public GameTest {
protected:
    static constexpr float kStep = 1.0f / 15;

    RigidbodyTest() {
        Time::SetFixedDeltaTime(kStep);
        Time::SetMaximumDeltaTime(kStep);
    }

    static SceneObject& Add(const char* name, const char* layer, const Vector3& position) {
        SceneObject& object = SceneObject::Create(name);
        object.SetLayer(Layers::NameToLayer(layer));
        object.GetTransform().SetPosition(position);
        return object;
    }
    /// An actor 1.8 high whose place is between its feet.
    static Rigidbody& AddActor(const Vector3& position, const char* layer = "Player_Collision") {
        SceneObject& object = Add("actor", layer, position);
        auto& capsule = object.AddComponent<CapsuleCollider>();
        capsule.SetCenter({0, 0.9f, 0});
        capsule.SetRadius(0.3f);
        capsule.SetHeight(1.8f);
        return object.AddComponent<Rigidbody>();
    }
    void RunSeconds(float seconds) { RunFrames(static_cast<int>(seconds / kStep), kStep); }
};

TEST_F(RigidbodyTest, AFallFromThirtyMetresEndsOnTheFloor) {
    Add("floor", "Ground", {0, -0.5f, 0}).AddComponent<BoxCollider>().SetBox({}, {20, 1, 20});
    Add("mesh", "Ground", {50, 0, 0})
        .AddComponent<MeshCollider>()
        .SetMesh({{-9, 0, -9}, {-9, 0, 9}, {9, 0, 9}, {9, 0, -9}}, {0, 1, 2, 0, 2, 3});
    for (const float x : {0.0f, 50.0f}) {
        Rigidbody& actor = AddActor({x, 30, 0});
        RunSeconds(2);
        EXPECT_LT(actor.Velocity().y, -17);
        RunSeconds(4);
        EXPECT_LT(Distance(actor.Position(), {x, 0, 0}), 0.02f) << actor.Position().x << " " << actor.Position().y;
        EXPECT_LT(actor.Velocity().Length(), 0.1f);
        EXPECT_EQ(actor.GetTransform().Up(), Vector3::Up());
    }
}

TEST_F(RigidbodyTest, IsStoppedByWhatItsLayerMeets) {
    struct Case {
        const char *layer, *other;
        bool trigger, stopped;
    };
    for (const Case& c : {
             Case{"Player_Collision", "Ground", false, true},
             Case{"Player_Collision", "Ground", true, false},
             Case{"Player_Collision", "Player_Collision", false, true},
             Case{"Player_Collision", "Player_NoCollision", false, false},
             Case{"SceneCheck_Collider", "Player_Collision", false, false},
             Case{"SceneCheck_Collider", "Ground", false, true},
             Case{"Player_Collision", "PoolItem", false, false},
         }) {
        SceneObject& wall = Add("wall", c.other, {2, 1, 0});
        // Thinner than one step.
        wall.AddComponent<BoxCollider>().SetBox({}, {0.05f, 4, 4});
        wall.GetComponent<Collider>()->SetTrigger(c.trigger);
        Rigidbody& actor = AddActor({0, 0, 0}, c.layer);
        actor.SetUseGravity(false);
        actor.SetVelocity({100, 0, 0});
        RunSeconds(0.5f);
        if (c.stopped) EXPECT_NEAR(actor.Position().x, 1.675f, 0.02f) << c.layer << " and " << c.other;
        else EXPECT_GT(actor.Position().x, 40) << c.layer << " and " << c.other;
        actor.Object().DestroyImmediate();
        wall.DestroyImmediate();
    }
}

TEST_F(RigidbodyTest, KinematicStandsWhereItIsPut) {
    Rigidbody& actor = AddActor({0, 5, 0});
    actor.SetKinematic(true);
    actor.SetVelocity({1, 0, 0});
    EXPECT_EQ(actor.Velocity(), Vector3());
    RunSeconds(1);
    EXPECT_EQ(actor.Position(), (Vector3{0, 5, 0}));
    actor.SetPosition({3, 0, 0});
    RaycastHit hit;
    EXPECT_TRUE(Physics::Raycast({3, 5, 0}, {0, -1, 0}, 10, {}, &hit));
    EXPECT_NEAR(hit.distance, 3.2f, 0.0001f);

    // It stops those that fall on it, and falls itself once it is let go.
    Rigidbody& other = AddActor({3, 3, 0});
    RunSeconds(1);
    EXPECT_NEAR(other.Position().y, 1.8f, 0.02f);
    actor.SetKinematic(false);
    Physics::SetGravity({0, -1, 0});
    RunSeconds(1);
    EXPECT_NEAR(actor.Position().y, -0.5f, 0.05f);
    Physics::SetAutoSimulation(false);
    const Vector3 before = actor.Position();
    RunSeconds(1);
    EXPECT_EQ(actor.Position(), before);
}

TEST_F(RigidbodyTest, CollidersBelowAreItsShapeUntilTheyLeave) {
    Add("floor", "Ground", {0, -0.5f, 0}).AddComponent<BoxCollider>().SetBox({}, {20, 1, 20});
    SceneObject& leg = Add("leg", "Ground", {0, 1, 0});
    leg.AddComponent<BoxCollider>().SetBox({}, {0.5f, 1, 0.5f});
    SceneObject& table = Add("table", "Default", {0, 2, 0});
    leg.GetTransform().SetParent(&table.GetTransform());
    auto& body = table.AddComponent<Rigidbody>();
    RunSeconds(2);
    EXPECT_NEAR(table.GetTransform().Position().y, 1.5f, 0.02f);

    leg.GetTransform().SetParent(nullptr);
    leg.GetTransform().SetPosition({5, 0.5f, 0});
    RunSeconds(1);
    EXPECT_LT(table.GetTransform().Position().y, 0) << "nothing holds it any more";
    body.SetVelocity({});
    table.GetTransform().SetPosition({5, 1.6f, 0});
    table.AddComponent<SphereCollider>().SetSphere({}, 0.25f);
    RunSeconds(1);
    EXPECT_NEAR(table.GetTransform().Position().y, 1.25f, 0.02f) << "it lies on the leg";
    EXPECT_EQ(leg.GetTransform().Position(), (Vector3{5, 0.5f, 0}));
}

TEST_F(RigidbodyTest, StandsOnItsNewMeasures) {
    Add("floor", "Ground", {0, -0.5f, 0}).AddComponent<BoxCollider>().SetBox({}, {20, 1, 20});
    SceneObject& ball = Add("ball", "Default", {0, 2, 0});
    auto& form = ball.AddComponent<SphereCollider>();
    ball.AddComponent<Rigidbody>();
    for (const float radius : {0.1f, 1.0f, 0.3f}) {
        RunSeconds(0.1f);
        // The query makes a form that no step gets to see; the next one may take its address.
        form.SetSphere({}, 0.5f);
        Physics::Raycast({}, {0, 1, 0}, 1, {});
        form.SetSphere({}, radius);
        ball.GetTransform().SetPosition({0, 2, 0});
        RunSeconds(3);
        EXPECT_NEAR(ball.GetTransform().Position().y, radius, 0.02f);
    }
}

}  // namespace Quillory
