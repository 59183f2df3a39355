#include "battle/actors/boards/DropEntityRefreshManager.h"
#include "battle/match/scenery/NavAreaCost.h"
#include "engine/physics/Collider.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using SceneHelpersTest = GameTest;

TEST_F(SceneHelpersTest, AreaIsBoxOfItsCollider) {
    SceneObject& object = SceneObject::Create("Area");
    object.GetTransform().SetLocalPose({10, 0, 0}, {}, {2, 2, 2});
    const auto& area = object.AddComponent<NavAreaCost>();
    EXPECT_EQ(area.GetAABB(), Bounds());
    object.AddComponent<BoxCollider>().SetBox({0, 1, 0}, {1, 1, 1});
    EXPECT_EQ(area.GetAABB(), Bounds::MinMax({9, 1, -1}, {11, 3, 1}));
}

TEST_F(SceneHelpersTest, PiesGetSlotsInOrder) {
    // Countdowns are drawn as pies. The shader reads their angles from an array, in which each pie has a slot. Take all
    // slots. In the meantime, return one of them.
    using Slots = DropEntityRefreshManager;
    // `GetDropEntityValidIndex` takes the next free slot.
    constexpr int32_t kSlots = 126, kReturned = 2, kNoFreeSlot = 127;
    for (int32_t slot = 0; slot < kSlots; ++slot) {
        ASSERT_EQ(Slots::GetDropEntityValidIndex(), slot);
        if (slot == 5) Slots::RecoverIndex(kReturned);
    }
    EXPECT_EQ(Slots::GetDropEntityValidIndex(), kReturned) << "should only be used again after all others";
    EXPECT_EQ(Slots::GetDropEntityValidIndex(), kNoFreeSlot);
    Slots::InitDropEntityRefreshArrary();
    EXPECT_EQ(Slots::GetDropEntityValidIndex(), 0);
}

}  // namespace Quillory
