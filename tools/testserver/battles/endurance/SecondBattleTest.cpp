#include "engine/ui/testing/UIDriver.h"
#include "testserver/battles/endurance/Endurance.h"
#include "testserver/testing/BattleView.h"

namespace Quillory {
namespace {

class SecondBattleTest : public EnduranceTest {
protected:
    UIDriver ui{[this] { RunFrames(1); }};
};

TEST_F(SecondBattleTest, IsAsTheFirstWhateverWasLeftUnfinished) {
    for (const char* name : {"range", "mode1"}) {
        SCOPED_TRACE(name);
        BattleView::Facts first;
        for (const char* held : {"Skills/SkillBtn", "FireButton", "ZoomBtn"}) {
            ASSERT_TRUE(EnterBattle(name));
            Play(2);
            if (first.empty()) first = BattleView::See();
            else EXPECT_EQ(BattleView::Differences(first, BattleView::See()), "");
            ASSERT_TRUE(ui.Press(std::string("IngameBaseWindow/DynamicRoot/") + held));
            Play(0.4f);
            ASSERT_TRUE(LeaveBattle());
            ui.Release();
        }
    }
}

}  // namespace
}  // namespace Quillory
