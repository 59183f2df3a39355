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

using PVEBehaviourFallTest = GameTest;

TEST_F(PVEBehaviourFallTest, FallsLimplyAndEndsOnGroundAfterMinimumTime) {
    InitConstants();
    Physics::SetAutoSimulation(true);
    SceneObject& floor = SceneObject::Create("Floor");
    floor.SetLayer(Layers::NameToLayer("Ground"));
    floor.AddComponent<BoxCollider>().SetBox({0, -3, 0}, {40, 2, 40});
    Ragdoll& ragdoll = MakeRagdoll();
    auto& fall = ragdoll.GetTransform().Parent()->Find("Behaviours")->Object().AddComponent<PVEBehaviourFall>();
    fall.SetEnabled(false);
    fall.raycastLayers = Layers::Mask({"Ground"});
    fall.canEnd = true;
    RunFrames(2);

    fall.Activate();
    RunFrames(42);
    EXPECT_FALSE(fall.HasEnded());
    RunFrames(90);
    EXPECT_TRUE(fall.HasEnded());
    EXPECT_LT(ragdoll.Muscles().front().body->Position().y, -1);
    EXPECT_NEAR(ragdoll.TargetRoot()->Position().y, -2, 1);

    fall.canEnd = false;
    fall.SetEnabled(false);
    fall.Activate();
    RunFrames(60);
    EXPECT_FALSE(fall.HasEnded());
}

}  // namespace Quillory
