/*
 * Drops a ragdoll onto a floor below it, and checks that the fall ends on the ground, but neither
 * before the minimum time nor while `canEnd` is false.
 */
#include "battle/GameLayers.h"
#include "battle/actors/ragdoll/PVEBehaviourFall.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/ragdoll/Ragdoll.h"
#include "engine/ragdoll/testing/MakeRagdoll.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class PVEBehaviourFallTest : public GameTest {
protected:
    static void AddFloor(float height) {
        InitConstants();
        SceneObject& floor = SceneObject::Create("Floor");
        floor.SetLayer(Layers::NameToLayer("Ground"));
        // The box is 2 high and centred 1 below `height`, so its top is the floor: for -2, it
        // spans -4 to -2.
        floor.AddComponent<BoxCollider>().SetBox({0, height - 1, 0}, {40, 2, 40});
    }
    /// Prepares the ragdoll to fall onto the floor.
    PVEBehaviourFall& AddFall(Ragdoll& ragdoll) {
        Physics::SetAutoSimulation(true);
        auto& fall = ragdoll.GetTransform().Parent()->Find("Behaviours")->Object().AddComponent<PVEBehaviourFall>();
        fall.SetEnabled(false);
        fall.raycastLayers = Layers::Mask({"Ground"});
        RunFrames(2);
        return fall;
    }
};

TEST_F(PVEBehaviourFallTest, FallsLimplyAndEndsOnGroundAfterMinimumTime) {
    AddFloor(/*height=*/-2);
    Ragdoll& ragdoll = MakeRagdoll();
    PVEBehaviourFall& fall = AddFall(ragdoll);

    // By default, a fall takes at least 1.5 s.
    constexpr int kFramesPerSecond = 30, kMinFrames = 45;
    fall.canEnd = true;
    fall.Activate();
    // 42 frames are 1.4 s, just short of the 1.5 s in `minTime`.
    RunFrames(kMinFrames - 3);
    EXPECT_FALSE(fall.HasEnded()) << "should not end before the minimum time";
    RunFrames(3 * kFramesPerSecond);
    EXPECT_TRUE(fall.HasEnded());
    EXPECT_LT(ragdoll.Muscles().front().body->Position().y, -1);
    EXPECT_NEAR(ragdoll.TargetRoot()->Position().y, -2, 1);

    // Without `canEnd`, the next fall continues after the minimum time.
    fall.canEnd = false;
    fall.SetEnabled(false);
    fall.Activate();
    // 60 frames are 2 s, so only `canEnd` holds the end back. `HasEnded` was true after the first
    // fall; the new activation resets it through `OnReactivate`.
    RunFrames(kMinFrames + 15);
    EXPECT_FALSE(fall.HasEnded());
}

}  // namespace Quillory
