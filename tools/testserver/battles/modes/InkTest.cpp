#include "battle/weapons/WeaponComponent.h"
#include "render/paint/SplatManager.h"
#include "testserver/battles/modes/ModeTest.h"

namespace Quillory {

using InkTest = ModeTest;

TEST_F(InkTest, InkerPaintsWhereItsGrenadeBursts) {
    server.options.weaponSkin = 3002501;
    ASSERT_TRUE(EnterFight());
    // Look for ink on the player's side of the arena, every half metre.
    const auto inked = [] {
        int cells = 0;
        for (int x = -68; x <= 0; ++x) {
            for (int z = -20; z <= 20; ++z)
                cells +=
                    SplatManager::Instance()->QueryInkCellStatus({x / 2.0f, 0, z / 2.0f}) == PbProtocol::Ink_Channel_1;
        }
        return cells;
    };
    for (const bool held : {true, false}) {
        LocalPlayer().weaponComponent()->isTrigger = LocalPlayer().weaponComponent()->isManualFire = held;
        Play(0.4f);
    }
    ASSERT_TRUE(PlayUntil([&] { return inked() > 0; }, 5));
    EXPECT_EQ(inked(), 7 * 7 - 4) << "should be a square without its corners";
    EXPECT_TRUE(PlayUntil([&] { return inked() == 0; }, 7));
}

}  // namespace Quillory
