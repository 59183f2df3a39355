/*
 * Checks key states, screen sizes, locales and battery levels by setting the input and reading
 * back the result. Key events become visible with the next frame, so those tests run frames in
 * between. Screen changes apply at once, while a battery level is only read again after the stored
 * one has expired.
 */
#include "engine/application/Application.h"

#include "engine/application/Battery.h"
#include "engine/application/Screen.h"
#include "engine/input/Keyboard.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using namespace ::testing;

class ApplicationTest : public GameTest {};

struct KeyState {
    bool wentDown = false, isDown = false, wentUp = false;
    bool operator==(const KeyState&) const = default;
};

static KeyState StateOfEscape() {
    return {Keyboard::WentDown(KeyCode::Escape), Keyboard::IsDown(KeyCode::Escape), Keyboard::WentUp(KeyCode::Escape)};
}

TEST_F(ApplicationTest, ReportsKeyPressInNextFrameOnly) {
    Keyboard::Press(KeyCode::Escape);
    EXPECT_EQ(StateOfEscape(), KeyState());
    RunFrames(1);
    EXPECT_EQ(StateOfEscape(), (KeyState{.wentDown = true, .isDown = true}));
    Keyboard::Press(KeyCode::Escape);
    RunFrames(1);
    EXPECT_EQ(StateOfEscape(), KeyState{.isDown = true}) << "a repeated press must not count as a new one";
}

TEST_F(ApplicationTest, ReportsKeyPressedAndReleasedWithinOneFrame) {
    Keyboard::Press(KeyCode::Escape);
    RunFrames(1);
    Keyboard::Release(KeyCode::Escape);
    // The key is still down from the frame before, so this press follows a release and counts as a
    // new one. The key ends the frame released, which is why `isDown` is false while both other
    // flags are set.
    Keyboard::Press(KeyCode::Escape);
    Keyboard::Release(KeyCode::Escape);
    RunFrames(1);
    EXPECT_EQ(StateOfEscape(), (KeyState{.wentDown = true, .wentUp = true}));
    RunFrames(1);
    EXPECT_EQ(StateOfEscape(), KeyState());
}

TEST_F(ApplicationTest, IgnoresInvalidKey) {
    constexpr auto kInvalidKey = static_cast<KeyCode>(100'000);
    Keyboard::Press(kInvalidKey);
    RunFrames(1);
    EXPECT_FALSE(Keyboard::IsDown(kInvalidKey));
}

TEST_F(ApplicationTest, ScreenReportsNewSizeOnce) {
    int changes = 0;
    const Delegate<void()> changed([&] { ++changes; });
    Screen::OnSizeChange(changed);
    Screen::SetSize(800, 600);
    // Ignore the same size, and a size without an area.
    Screen::SetSize(800, 600);
    Screen::SetSize(0, 600);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Screen::Width(), 800);
    Screen::RemoveOnSizeChange(changed);
    Screen::SetSize(600, 800);
    EXPECT_EQ(changes, 1) << "must not call a removed listener";
}

TEST_F(ApplicationTest, ReadsLanguageFromLocale) {
    // The language code ends at the first "_", "-", "." or "@", so "C.UTF-8" gives "C", which
    // matches no language. For Chinese, the whole locale is searched for marks such as "TW" or
    // "Hant"; "zh" alone leaves the kind open.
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

TEST_F(ApplicationTest, ResolutionAffectsOnlyScene) {
    Screen::SetSize(2400, 1080);
    Screen::SetResolution(2000, 900);
    Screen::SetSafeInsets(100, 0, 100, 0);
    // The width follows from the screen's aspect ratio: 2400 * 900 / 1080 = 2000. The safe area
    // stays in screen pixels.
    EXPECT_EQ(Screen::SceneResolution(), (Resolution{2000, 900}));
    EXPECT_EQ(Screen::SafeArea(), (Rect{100, 0, 2400 - 2 * 100, 1080}));

    // A screen smaller than the resolution, and narrower than its insets.
    Screen::SetSize(150, 600);
    // The requested height of 900 is limited to 600, which leaves the width at 150. The insets
    // would put the left edge at 100 and the right edge at 50, so the safe area falls back to the
    // whole screen.
    EXPECT_EQ(Screen::SceneResolution(), (Resolution{150, 600}));
    EXPECT_EQ(Screen::SafeArea(), (Rect{0, 0, 150, 600}));
}

TEST_F(ApplicationTest, UnknownBatteryCountsAsFull) {
    const std::string folder = Folders::PersistentData();
    Battery::SetFolder(folder);
    Files::Write(folder + "/hidpp_battery_0/capacity", "5");
    // The level must never be 0.05, because the battery in the other folder isn't the device's
    // own.
    for (const auto& [text, level] : {std::pair("40\n", 0.4f), {"none", 1.0f}, {"0", 0.0f}, {"900", 1.0f}}) {
        Files::Write(folder + "/BAT0/capacity", text);
        // Longer than the 30 seconds for which `Level` reuses a value, so that each case reads the
        // file again.
        clock.Advance(31);
        EXPECT_EQ(Battery::Level(), level) << text;
    }
}

}  // namespace Quillory
