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

}  // namespace Quillory
