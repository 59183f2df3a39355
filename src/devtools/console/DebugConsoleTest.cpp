#include "devtools/console/DebugConsole.h"

#include "devtools/console/UIDebugConsole.h"
#include "engine/input/Keyboard.h"
#include "engine/testing/GameTest.h"
#include "engine/ui/testing/UIDriver.h"
#include "engine/ui/widgets/InputField.h"

namespace Quillory {

using ::testing::Contains;
using ::testing::HasSubstr;

class DebugConsoleTest : public GameTest {
protected:
    DebugConsoleTest() {
        Folders::SetApplicationData("content");
        Debug::Log("ahead of the window");
        RunFrames(1);
        console.mainUI->OckMinimizeCom();
        RunFrames(1);
    }
    bool Tap(const std::string& path) {
        const auto tapped = ui.Tap("Window - DebugConsole" + path);
        EXPECT_TRUE(tapped);
        RunFrames(1);
        return tapped;
    }
    static Label& LabelAt(const std::string& path) {
        return *need(SceneObject::Find("Window - DebugConsole" + path), "label").GetComponent<Label>();
    }
    using Lines = std::vector<std::string>;
    /// Returns the texts of the visible rows, then a line with the three counters.
    Lines Shown() {
        RunFrames(1);
        Lines lines;
        const TableView& list = *SceneObject::FindObjectOfType<TableView>();
        for (int row = list.VisibleRowRange().first; row < list.VisibleRowRange().End(); ++row) {
            std::string& line = lines.emplace_back();
            for (const Label* label : list.CellAtRow(row)->Object().GetComponentsInChildren<Label>())
                line += (line.empty() || label->GetText().empty() ? "" : " x") + label->GetText();
        }
        const auto count = [](const char* type) { return LabelAt(Format("/open/menu/{0}_btn/title", type)).GetText(); };
        lines.push_back(Format("info {0}, warn {1}, error {2}", count("info"), count("warn"), count("error")));
        return lines;
    }

    /// Logs the same text twice as information and once as a warning, then an error.
    void LogFourMessages() {
        Debug::Log("a");
        Debug::Log("a");
        Debug::LogWarning("a");
        DebugConsole::LogError("b(");
        TakeErrors();
    }

    DebugConsole& console = SceneObject::Create("Launcher").AddComponent<DebugConsole>();
    UIDriver ui{[this] { RunFrames(1); }};
};

TEST_F(DebugConsoleTest, RecordsMessagesOnlyWhileEnabled) {
    Debug::Log("first");
    console.SetEnabled(false);
    Debug::Log("lost");
    console.SetEnabled(true);
    Debug::Log("second");
    EXPECT_EQ(Shown(), (Lines{"first", "second", "info 2, warn 0, error 0"}));
}

TEST_F(DebugConsoleTest, CollapsesEqualMessages) {
    LogFourMessages();
    EXPECT_EQ(Shown(), (Lines{"a", "a", "a", "b(", "info 2, warn 1, error 1"}));
    Tap("/open/menu/collapse_btn");
    EXPECT_EQ(Shown(), (Lines{"a x3", "b(", "info 1, warn 0, error 1"}));
    for (int i = 0; i < 999; ++i) Debug::LogError("b(");
    TakeErrors();
    EXPECT_EQ(Shown(), (Lines{"a x3", "b( x999+", "info 1, warn 0, error 1"}));
}

TEST_F(DebugConsoleTest, HidesMessagesOfOneType) {
    LogFourMessages();
    Tap("/open/menu/collapse_btn");
    Tap("/open/menu/info_btn");
    EXPECT_EQ(Shown(), (Lines{"a", "b(", "info 1, warn 0, error 1"})) << "the warning should get its own row";
}

TEST_F(DebugConsoleTest, SearchesForRegularExpressionOrPlainText) {
    LogFourMessages();
    ASSERT_TRUE(ui.Type("Window - DebugConsole/open/fliter_com/input_text", "^[b-z]"));
    EXPECT_EQ(Shown(), (Lines{"b(", "info 2, warn 1, error 1"}));
    console.SetFilter("b(");
    EXPECT_EQ(Shown(), (Lines{"b(", "info 2, warn 1, error 1"})) << "an invalid expression is searched as plain text";
}

TEST_F(DebugConsoleTest, ClearsLog) {
    LogFourMessages();
    Tap("/open/menu/clear_btn");
    EXPECT_EQ(Shown(), (Lines{"info 0, warn 0, error 0"}));
}

TEST_F(DebugConsoleTest, StopsSearchThatTakesTooLong) {
    // This expression has countless ways to match the same letters, and would try them all.
    Debug::LogError(std::string(200'000, 'x') + "\xFF!y");
    console.SetFilter("^(x+x+)+y");
    EXPECT_EQ(Shown(), (Lines{"info 0, warn 0, error 1"}));
    TakeErrors();
}

TEST_F(DebugConsoleTest, ScrollsToNewEntriesUntilRowIsSelected) {
    for (int i = 0; i < 500; ++i) Debug::Log("line {0}", i);
    const Lines shown = Shown();
    EXPECT_EQ(Lines(shown.end() - 2, shown.end()), (Lines{"line 499", "info 500, warn 0, error 0"}));
    Tap("/open/list/rows/row 495");
    EXPECT_THAT(Shown(), Contains(HasSubstr("line 495\n\n"))) << "a selected row should show its details";

    // Selecting another row deselects the first. New entries don't move the list any more.
    Tap("/open/list/rows/row 494");
    for (int i = 0; i < 50; ++i) Debug::Log("later");
    EXPECT_THAT(Shown(),
                ::testing::AllOf(Contains(HasSubstr("line 494\n\n")), Contains(::testing::EndsWith("line 495"))));
}

TEST_F(DebugConsoleTest, SettingsChangeColourOfText) {
    constexpr Color32 kThirdColour{255, 189, 23};
    Debug::Log("entry");
    Tap("/open/menu/setting_btn");
    Tap("Setting/color_list/item/color_btn_3");
    Tap("Setting/title/close_btn");
    EXPECT_EQ(Color32::Of(LabelAt("/open/list/rows/row 0/content_text").GetColor()), kThirdColour);
}

TEST_F(DebugConsoleTest, SettingsLetEntriesOpenInSeparateWindow) {
    Debug::Log("entry");
    Tap("/open/menu/setting_btn");
    Tap("Setting/single_btn");
    // A transparent console must still receive taps.
    Tap("Setting/transparent_btn");
    Tap("Setting/title/close_btn");
    Tap("/open/list/rows/row 0");
    EXPECT_EQ(Shown(), (Lines{"entry", "info 1, warn 0, error 0"})) << "the entry should not unfold in the list";
    console.ClearLog();
    EXPECT_THAT(LabelAt("Detail/list/item/content_text").GetText(), ::testing::StartsWith("entry\n\n"))
        << "the separate window should keep the entry";
    Tap("Detail/close_btn");
}

TEST_F(DebugConsoleTest, SettingLetsTouchesPassThroughList) {
    Debug::Log("entry");
    Tap("/open/menu/setting_btn");
    Tap("Setting/touch_btn");
    Tap("Setting/title/close_btn");
    EXPECT_FALSE(ui.Tap("Window - DebugConsole/open/list/rows/row 0"));
}

// The first handler needs an owner, the second one doesn't.
constexpr ConsoleCommands::Handler kHandlers[] = {
    {"Own", false, [](Component*, const std::string& line) { Debug::Log("got " + line); }},
    {"Static", true, [](Component*, const std::string&) { Debug::Log("second"); }}};

TEST_F(DebugConsoleTest, StaticCommandNeedsHandlerWithoutOwner) {
    DebugConsole::AddStaticCommand("Commond", "", "Missing", kHandlers);  // An unknown handler is ignored.
    DebugConsole::AddStaticCommand("Commond", "", "Own", kHandlers);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("The command : Commond not a static method"));
    DebugConsole::AddStaticCommand("Commond", "", "Static", kHandlers);
    TakeLog();
    DebugConsole::ExecuteCommand("line");
    EXPECT_THAT(TakeLog(), ::testing::ElementsAre("second"));
}

TEST_F(DebugConsoleTest, PassesTypedLineToFirstHandlerUntilItsOwnerIsDestroyed) {
    Component& owner = SceneObject::Create("Owner").AddComponent<RectTransform>();
    DebugConsole::AddCommand("Commond", "", "Own", kHandlers, &owner);
    DebugConsole::AddStaticCommand("Commond", "", "Static", kHandlers);
    TakeLog();

    // Lines are sent with the Return key or the button.
    ASSERT_TRUE(ui.Type("Window - DebugConsole/open/cmd_com/input_text", " A  b"));
    Keyboard::Press(KeyCode::Return);
    RunFrames(1);
    ASSERT_TRUE(ui.Type("Window - DebugConsole/open/cmd_com/input_text", "c"));
    Tap("/open/cmd_com/send_btn");
    owner.Object().DestroyImmediate();
    DebugConsole::ExecuteCommand("lost");
    EXPECT_THAT(TakeLog(), ::testing::ElementsAre("got  A  b", "got c"));
}

// Helpers for handlers that parse the line.
TEST_F(DebugConsoleTest, FindsTextInBrackets) {
    using ConsoleCommands::Command;
    const std::string line = "say (it";
    EXPECT_EQ(Command::Substring(line, Command::IndexOf(line, '(', 0), Command::IndexOf(line, ')', 4)), "(it")
        << "without a closing bracket, the text should end with the line";
    constexpr int kNoDelimiter = -1;
    EXPECT_EQ(Command::CheckDelimiter('['), 2) << "should return the index of the kind of bracket";
    EXPECT_EQ(Command::CheckDelimiter(']'), kNoDelimiter) << "only opening brackets count";
}

}  // namespace Quillory
