#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"
#include "testserver/testing/MonsterBattleTest.h"

namespace Quillory {

using PetTest = MonsterBattleTest;

TEST_F(PetTest, PetRestsBesidePlayerFollowsAndVanishes) {
    constexpr int32_t kPet = 411;
    ASSERT_TRUE(EnterEmptyCave());
    // The player stands on a narrow hill. The pet must still find a place to rest.
    SceneObject& hill = SceneObject::Create("Hill");
    hill.SetLayer(Layers::NameToLayer("Ground"));
    hill.AddComponent<BoxCollider>().SetBox({0, 1, -12}, {1, 2, 1});
    PlacePlayer({0, 2, -12});

    // The action creates the pet, which only exists on this client.
    const auto index = static_cast<int64_t>(PVE2GamePlayConstant::Get().LocalEntityIndex);
    LocalPlayer().actionV2Component()->Add(kPet);
    Play(2);
    const EntityRef pet = FindEntity(index);
    ASSERT_TRUE(pet);
    const auto side = [&] { return PositionOf(*pet).x - PositionOf(LocalPlayer()).x; };
    const Vector3 rested = PositionOf(*pet);
    // The pet rests up to a metre from a point that is 2 m to the side of the player, and 1 m ahead. Later it changes
    // sides.
    EXPECT_NEAR(side(), 2, 1.01f);
    Play(1.5f);
    EXPECT_LT(Distance(PositionOf(*pet), rested), 0.01f);
    EXPECT_TRUE(PlayUntil([&] { return side() < -0.9f; }, 4));

    // It follows the player, and disappears when the action ends.
    PlacePlayer({-10, 0, -4});
    Play(2.5f);
    EXPECT_NEAR(side(), -2, 1.01f);
    EXPECT_NEAR(PositionOf(*pet).z, -4 + 1, 1.01f);
    LocalPlayer().actionV2Component()->Remove(kPet);
    Play(0.2f);
    EXPECT_FALSE(pet);
}

TEST_F(PetTest, AnimatorGetsSpeedAlongHorizontalDirection) {
    // `expected` contains the animator's parameters AxisX (to the right, but inverted when walking backwards), AxisZ
    // (forwards) and MoveScale (-1 when walking backwards). The larger axis is scaled to 1 or -1.
    struct Case {
        const char* name;
        Vector3 velocity, forward, expected;
    };
    ASSERT_TRUE(EnterEmptyCave());
    AnimatorComponent& body = *LocalPlayer().animatorComponent();
    for (const auto& [name, velocity, forward, expected] :
         {Case{"forwards, looking down", {0, 0, 3}, {0, -0.9f, 0.4f}, {0, 1, 1}},
          Case{"forwards and slightly right", {1, 0, 4}, {0, 0, 9}, {0.25f, 1, 1}},
          Case{"right and slightly forwards", {4, 0, 1}, {0, 0, 9}, {1, 0.25f, 1}},
          Case{"backwards and right", {1, 0, -2}, {0, 0, 1}, {-0.5f, -1, -1}},
          Case{"looking straight up", {2, 0, 0}, {0, 1, 0}, {0, 0, 1}},
          Case{"almost standing", {0.03f, 0, 0}, {0, 0, 1}, {0, 0, 1}}}) {
        PVE2GamePlayUtils::SetAnimatorParams(velocity, forward, body);
        const Vector3 read{body.GetFloat("AxisX"), body.GetFloat("AxisZ"), body.GetFloat("MoveScale")};
        EXPECT_LT(Distance(read, expected), 0.001f) << name;
    }
}

}  // namespace Quillory
