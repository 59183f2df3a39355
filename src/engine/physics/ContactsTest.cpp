#include "engine/physics/Contacts.h"

#include "engine/content/ObjectTemplate.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/testing/PhysicsStage.h"

namespace Quillory {

class ContactsTest : public PhysicsStage {
protected:
    using Lines = std::vector<std::string>;

    struct Listener final : Component, TriggerListener, CollisionListener {
        void OnTriggerEnter(Collider& other) override { Note("enter", other); }
        void OnTriggerExit(Collider& other) override { Note("exit", other); }
        void OnCollisionEnter(const Collision& collision) override {
            first = collision.contacts.front();
            Note("begin", collision.other);
        }
        void OnCollisionExit(const Collision& collision) override { Note("end", collision.other); }
        void Note(const char* what, Collider& other) {
            lines->push_back(Object().Name() + " " + what + " " + other.Object().Name());
            if (reaction) reaction(other);
        }

        Lines* lines = nullptr;
        ContactPoint first;
        std::function<void(Collider&)> reaction;
    };

    Listener& Listen(SceneObject& object, const char* name) {
        object.SetName(name);
        auto& listener = object.AddComponent<Listener>();
        listener.lines = &lines;
        return listener;
    }
    /// Adds a trigger: a cube with sides of 2 m.
    Listener& AddZone(const char* name, const Vector3& position = {}) {
        BoxCollider& box = AddBox(position, {2, 2, 2}, "Weapon");
        box.SetTrigger(true);
        return Listen(box.Object(), name);
    }
    /// Adds a kinematic body, by default a capsule with a radius of 0.5 m.
    template <class Form = CapsuleCollider>
    Listener& AddWalker(const char* name, const Vector3& position = {}) {
        SceneObject& object = Add<Form>(position, "Player_NoCollision").Object();
        object.AddComponent<Rigidbody>().SetKinematic(true);
        return Listen(object, name);
    }
    /// Runs physics steps. Returns the calls that the listeners have received, such as "zone enter walker".
    Lines TakeCalls(int steps = 2) {
        RunFrames(steps, kStep);
        return std::exchange(lines, {});
    }

    Lines lines;
};

TEST_F(ContactsTest, KinematicCapsuleEntersAndLeavesTriggerOnce) {
    AddZone("zone");
    // A solid box in the same place doesn't matter, because kinematic bodies don't collide with it.
    AddBox({}, {1, 1, 1});
    Transform& walker = AddWalker("walker", {-3, 0, 0}).GetTransform();
    // Move the walker along the x axis, through the zone.
    constexpr float kHalfZone = 1, kWalkerRadius = 0.5f;
    bool wasInside = false;
    for (int step = 0; step <= 30; ++step) {
        const float x = step * 0.2f - 3;
        const bool isInside = std::abs(x) < kHalfZone + kWalkerRadius;
        Lines expected;
        if (isInside && !wasInside) expected = {"zone enter walker", "walker enter zone"};
        if (!isInside && wasInside) expected = {"zone exit walker", "walker exit zone"};
        wasInside = isInside;

        walker.SetPosition({x, 0, 0});
        EXPECT_EQ(TakeCalls(1), expected) << "at " << x;
    }
}

TEST_F(ContactsTest, ReportsColliderThatBecomesOrStopsBeingTrigger) {
    BoxCollider& box = *AddZone("zone").GetComponent<BoxCollider>();
    AddWalker("walker");
    // Repeat this with more and more triggers. The physics world searches around the triggers or around the bodies,
    // whichever are fewer, and both ways must report the same.
    for (int others = 0; others < 3; ++others) {
        box.SetTrigger(false);
        TakeCalls();
        box.SetTrigger(true);
        EXPECT_EQ(TakeCalls(), (Lines{"zone enter walker", "walker enter zone"})) << others;
        box.SetTrigger(false);
        EXPECT_EQ(TakeCalls(), (Lines{"zone exit walker", "walker exit zone"})) << others;
        AddZone("far", {90, 0, 0});
    }
}

TEST_F(ContactsTest, ReportsBodyFromTemplateWithoutAnyQuery) {
    AddZone("zone");
    ObjectTemplate::Parse(R"({"CapsuleCollider": {}, "Rigidbody": {"kinematic": true}})", "walker")->Instantiate();
    EXPECT_EQ(TakeCalls().size(), 1u);
}

TEST_F(ContactsTest, BoxAndMeshTriggersUseExactShapes) {
    // The crate is rotated by 45 degrees and approaches a corner of the zone, so the bounds touch long before the
    // shapes do. Its face is 0.5 m from its centre. It reaches the corner at (1, 1) when its centre is at 1 + 0.5 /
    // sqrt(2) = 1.354 on both axes.
    AddZone("zone");
    // A square mesh with sides of 2 m, whose corner is at x = 51 and z = 1.
    AddGrid({50, 0, 0}, {.cellsPerSide = 2, .cellWidth = 1}).SetTrigger(true);
    Transform& crate = AddWalker<BoxCollider>("crate", {9, 0, 0}).GetTransform();
    crate.SetRotation(Quaternion::Euler(0, 45, 0));
    // Both the crate and the zone report each event, but the mesh has no listener.
    const struct {
        const char* where;
        Vector3 position;
        Lines expected;
    } cases[] = {
        {"just outside the corner of the zone", {1.36f, 0, 1.36f}, {}},
        {"just inside the corner of the zone", {1.35f, 0, 1.35f}, {"zone enter crate", "crate enter zone"}},
        {"just outside the corner of the mesh", {51.36f, 0, 1.36f}, {"zone exit crate", "crate exit zone"}},
        {"just inside the corner of the mesh", {51.35f, 0, 1.35f}, {"crate enter Ground"}},
        {"just above the mesh", {50, 0.51f, 0}, {"crate exit Ground"}},
    };
    for (const auto& test : cases) {
        crate.SetPosition(test.position);
        EXPECT_EQ(TakeCalls(), test.expected) << test.where;
    }
}

TEST_F(ContactsTest, NoExitForDisabledParkedOrDestroyedObject) {
    AddZone("zone");
    SceneObject& walker = AddWalker("walker").Object();
    SceneObject& pool = SceneObject::Create("pool");
    pool.SetLayer(Layers::NameToLayer("PoolItem"));
    const Lines enter{"zone enter walker", "walker enter zone"};
    EXPECT_EQ(TakeCalls(), enter) << "the walker starts inside the zone";
    walker.SetActive(false);
    walker.SetActive(true);
    EXPECT_EQ(TakeCalls(), enter) << "should enter again, without an exit";
    walker.GetTransform().SetParent(&pool.GetTransform());
    EXPECT_EQ(TakeCalls(), Lines{}) << "an object in a pool has no contacts";
    walker.GetTransform().SetParent(nullptr);
    EXPECT_EQ(TakeCalls(), enter);
    walker.DestroyImmediate();
    EXPECT_EQ(TakeCalls(), Lines{});
}

TEST_F(ContactsTest, ReportsPairsInOrderOfCreationThoughListenersDestroyObjects) {
    Listener &first = AddWalker("first"), &coin = AddZone("coin"), &trap = AddZone("trap");
    Listener& second = AddWalker("second");
    // "first" is disabled, so it isn't notified. "coin" is destroyed by its first contact, before "second" can enter
    // it.
    first.SetEnabled(false);
    second.reaction = [](Collider&) { throw Error("broken"); };
    coin.reaction = [&](Collider&) { coin.Object().DestroyImmediate(); };
    trap.reaction = [&](Collider& other) {
        if (other.Object().Name() == "first") other.Object().DestroyImmediate();
    };
    EXPECT_EQ(TakeCalls(), (Lines{"coin enter first", "trap enter first", "trap enter second", "second enter trap"}));
    EXPECT_EQ(TakeErrors().size(), 1u) << "the reaction of \"second\" throws an exception";
}

class CartTest : public ContactsTest {
protected:
    /// The cart is a body with two colliders: its own, and the wheel 1 m below, which is the only one that touches the
    /// floor.
    CartTest() {
        SceneObject& wheel = Add<SphereCollider>({0, 2, 0}).Object();
        wheel.SetName("wheel");
        wheel.GetTransform().SetParent(&cart.GetTransform());
    }
    /// Lets the cart fall onto the floor, and lifts it off again. Events are sent to the cart, because it is the body,
    /// but name the wheel as the collider.
    void ExpectEventsOfLandingAndLeaving(const Listener& floor) {
        const std::string name = floor.Object().Name();
        const float x = floor.GetTransform().Position().x + 0.3f;
        body.SetPosition({x, 3, 0});
        body.SetVelocity({});
        EXPECT_EQ(TakeCalls(/*steps=*/45), (Lines{name + " begin wheel", "cart begin " + name}));
        EXPECT_LT(Distance(listener.first.normal, Vector3::Up()), 0.01f);
        EXPECT_LT(Distance(floor.first.normal, Vector3::Down()), 0.01f);
        EXPECT_LT(Distance(listener.first.point, {x, 0, 0}), 0.3f);

        body.SetVelocity({0, 6, 0});
        EXPECT_EQ(TakeCalls(/*steps=*/4), (Lines{name + " end wheel", "cart end " + name}));
    }

    const Listener& box = Listen(AddBox({0, -0.5f, 0}, {9, 1, 9}).Object(), "box");
    const Listener& mesh = Listen(AddGrid({20, 0, 0}, {.cellsPerSide = 4, .cellWidth = 2}).Object(), "mesh");
    SceneObject& cart = Add<SphereCollider>({0, 3, 0}, "SceneCheck_Collider").Object();
    Rigidbody& body = cart.AddComponent<Rigidbody>();
    const Listener& listener = Listen(cart, "cart");
};

TEST_F(CartTest, BodyIsNotifiedOfCollisionsOfItsParts) {
    ExpectEventsOfLandingAndLeaving(box);
    ExpectEventsOfLandingAndLeaving(mesh);
}

}  // namespace Quillory
