#include "battle/weapons/WeaponComponent.h"
#include "render/paint/SplatManager.h"
#include "testserver/battles/modes/ModeTest.h"

namespace Quillory {

using InkTest = ModeTest;

TEST_F(InkTest, InkerPaintsWhereItsGrenadeBursts) {
    constexpr int32_t kInker = 3'002'501;
    server.options.weaponSkin = kInker;
    ASSERT_TRUE(EnterFight());

    // Counts the cells with ink on the player's side of the arena. A cell is half a metre wide.
    const auto countInkedCells = [] {
        constexpr float kCell = 0.5f;
        int cells = 0;
        for (float x = -34; x <= 0; x += kCell) {
            for (float z = -10; z <= 10; z += kCell)
                cells += SplatManager::Instance()->QueryInkCellStatus({x, 0, z}) == PbProtocol::Ink_Channel_1;
        }
        return cells;
    };

    // Hold the trigger to aim, and release it to fire.
    for (const bool isHeld : {true, false}) {
        LocalPlayer().weaponComponent()->isTrigger = LocalPlayer().weaponComponent()->isManualFire = isHeld;
        Play(0.4f);
    }
    ASSERT_TRUE(PlayUntil([&] { return countInkedCells() > 0; }, 5));
    EXPECT_EQ(countInkedCells(), 7 * 7 - 4) << "should be a square of 7 by 7 cells without its corners";
    EXPECT_TRUE(PlayUntil([&] { return countInkedCells() == 0; }, 7)) << "the ink should disappear";
}

}  // namespace Quillory
