#include "engine/application/Application.h"

#include "engine/input/Keyboard.h"
#include "engine/application/Screen.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using namespace ::testing;

class ApplicationTest : public GameTest {};

TEST_F(ApplicationTest, KeyWentDownInOneFrameOnly) {
    const auto escape = [] {
        return std::array{Keyboard::WentDown(KeyCode::Escape), Keyboard::IsDown(KeyCode::Escape),
                          Keyboard::WentUp(KeyCode::Escape)};
    };
    Keyboard::Press(KeyCode::Escape);
    EXPECT_THAT(escape(), ElementsAre(false, false, false)) << "the frame has not begun";
    RunFrames(1);
    EXPECT_THAT(escape(), ElementsAre(true, true, false));
    Keyboard::Press(KeyCode::Escape);
    RunFrames(1);
    EXPECT_THAT(escape(), ElementsAre(false, true, false)) << "a held key repeats";
    Keyboard::Release(KeyCode::Escape);
    Keyboard::Press(KeyCode::Escape);
    Keyboard::Release(KeyCode::Escape);
    RunFrames(1);
    EXPECT_THAT(escape(), ElementsAre(true, false, true));
    RunFrames(1);
    EXPECT_THAT(escape(), ElementsAre(false, false, false));
    Keyboard::Press(static_cast<KeyCode>(100'000));
    RunFrames(1);
    EXPECT_FALSE(Keyboard::IsDown(static_cast<KeyCode>(100'000)));
}

TEST_F(ApplicationTest, ScreenTellsOfItsNewSizeOnce) {
    int changes = 0;
    const Delegate<void()> changed([&] { ++changes; });
    Screen::OnSizeChange(changed);
    Screen::SetSize(800, 600);
    Screen::SetSize(800, 600);
    Screen::SetSize(0, 600);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Screen::Width(), 800);
    Screen::RemoveOnSizeChange(changed);
    Screen::SetSize(600, 800);
    EXPECT_EQ(changes, 1);
}

TEST_F(ApplicationTest, KnowsTheLanguageOfALocale) {
    const std::pair<const char*, const char*> cases[] = {
        {"en_US.UTF-8", "English"},
        {"zh_CN.UTF-8", "ChineseSimplified"},
        {"zh_TW", "ChineseTraditional"},
        {"zh-Hant-HK", "ChineseTraditional"},
        {"zh", "Chinese"},
        {"vi", "Vietnamese"},
        {"ko_KR", "Korean"},
        {"C.UTF-8", "Unknown"},
        {"", "Unknown"},
    };
    for (const auto& [locale, name] : cases) EXPECT_STREQ(Name(LanguageOfLocale(locale)), name) << locale;
}

}  // namespace Quillory
