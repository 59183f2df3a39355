#include "engine/ui/testing/UIDriver.h"
#include "testserver/battles/endurance/EnduranceTest.h"
#include "testserver/testing/BattleView.h"

namespace Quillory {
namespace {

class SecondBattleTest : public EnduranceTest {
protected:
    UIDriver ui{[this] { RunFrames(1); }};
};

TEST_F(SecondBattleTest, LooksLikeFirstDespiteInterruptedActions) {
    // "range" has no ZoomBtn, because the rifle has no scope in the offline battle.
    const std::pair<const char*, std::vector<const char*>> battles[] = {
        {"range", {"Skills/SkillBtn", "FireButton", "ReloadBtn"}},
        {"mode1", {"Skills/SkillBtn", "FireButton", "ZoomBtn"}}};
    for (const auto& [name, buttons] : battles) {
        SCOPED_TRACE(name);
        // Leave each battle while a button is held. At its start, the next battle must look like the first one.
        BattleView::Facts first;
        for (const char* held : buttons) {
            ASSERT_TRUE(EnterBattle(name));
            Play(2);
            if (first.empty()) first = BattleView::Capture();
            else EXPECT_EQ(BattleView::Differences(first, BattleView::Capture()), "");
            ASSERT_TRUE(ui.Press(std::string("IngameBaseWindow/DynamicRoot/") + held));
            Play(0.4f);
            ASSERT_TRUE(LeaveBattle());
            ui.Release();
        }
    }
}

}  // namespace
}  // namespace Quillory
