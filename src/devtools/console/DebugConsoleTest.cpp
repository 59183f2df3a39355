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

    DebugConsole& console = SceneObject::Create("Launcher").AddComponent<DebugConsole>();
    UIDriver ui{[this] { RunFrames(1); }};
};

TEST_F(DebugConsoleTest, FiltersAndCollapsesLog) {
    // The console is on for the first and the third of these messages, and doesn't record the others.
    for (const bool enabled : {false, true, false, true}) {
        Debug::Log("a");
        console.SetEnabled(enabled);
    }
    Debug::LogWarning("a");
    DebugConsole::LogError("b(");
    // `Shown` returns the visible rows, and then the number of messages of each type.
    EXPECT_EQ(Shown(), (Lines{"a", "a", "a", "b(", "info 2, warn 1, error 1"}));

    // Collapse equal messages, then hide those of the type "info".
    Tap("/open/menu/collapse_btn");
    EXPECT_EQ(Shown(), (Lines{"a x3", "b(", "info 1, warn 0, error 1"}));
    Tap("/open/menu/info_btn");
    EXPECT_EQ(Shown(), (Lines{"a", "b(", "info 1, warn 0, error 1"})) << "the warning has its own row now";

    // Search for a regular expression.
    ASSERT_TRUE(ui.Type("Window - DebugConsole/open/fliter_com/input_text", "^[b-z]"));
    EXPECT_EQ(Shown(), (Lines{"b(", "info 1, warn 0, error 1"}));
    console.SetFilter("b(");
    EXPECT_EQ(Shown(), (Lines{"b(", "info 1, warn 0, error 1"})) << "an invalid expression is searched as plain text";

    for (int i = 0; i < 999; ++i) Debug::LogError("b(");
    EXPECT_EQ(Shown(), (Lines{"b( x999+", "info 1, warn 0, error 1"}));
    Tap("/open/menu/clear_btn");
    EXPECT_EQ(Shown(), (Lines{"info 0, warn 0, error 0"}));
    TakeErrors();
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

TEST_F(DebugConsoleTest, SettingsChangeColourAndDetailView) {
    // Let entries open in a separate window (`single_btn`), make the console transparent, and choose the third colour
    // for the text.
    Debug::Log("entry");
    Tap("/open/menu/setting_btn");
    for (const char* part : {"single_btn", "transparent_btn", "color_list/item/color_btn_3", "title/close_btn"}) {
        Tap(std::string("Setting/") + part);
    }
    EXPECT_EQ(Color32::Of(LabelAt("/open/list/rows/row 0/content_text").GetColor()), (Color32{255, 189, 23}));
    Tap("/open/list/rows/row 0");
    EXPECT_EQ(Shown(), (Lines{"entry", "info 1, warn 0, error 0"})) << "the entry should not unfold in the list";
    console.ClearLog();
    EXPECT_THAT(LabelAt("Detail/list/item/content_text").GetText(), ::testing::StartsWith("entry\n\n"))
        << "the separate window should keep the entry";
    Tap("Detail/close_btn");

    // Let touches pass through the list.
    Debug::Log("entry");
    Tap("/open/menu/setting_btn");
    Tap("Setting/touch_btn");
    Tap("Setting/title/close_btn");
    EXPECT_FALSE(ui.Tap("Window - DebugConsole/open/list/rows/row 0"));
}

TEST_F(DebugConsoleTest, PassesTypedLineToFirstHandler) {
    using ConsoleCommands::Command;
    static constexpr ConsoleCommands::Handler kHandlers[] = {
        {"Own", false, [](Component*, const std::string& line) { Debug::Log("got " + line); }},
        {"Static", true, [](Component*, const std::string&) { Debug::Log("second"); }}};
    Component& owner = SceneObject::Create("Owner").AddComponent<RectTransform>();
    // A static command can't use a handler that needs an owner. An unknown handler is ignored.
    DebugConsole::AddStaticCommand("Commond", "", "Missing", kHandlers);
    DebugConsole::AddStaticCommand("Commond", "", "Own", kHandlers);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("The command : Commond not a static method"));
    DebugConsole::AddCommand("Commond", "", "Own", kHandlers, &owner);
    DebugConsole::AddStaticCommand("Commond", "", "Static", kHandlers);
    TakeLog();

    // Lines are sent with the Return key or the button. Without its owner, the first handler no longer receives any.
    ASSERT_TRUE(ui.Type("Window - DebugConsole/open/cmd_com/input_text", " A  b"));
    Keyboard::Press(KeyCode::Return);
    RunFrames(1);
    ASSERT_TRUE(ui.Type("Window - DebugConsole/open/cmd_com/input_text", "c"));
    Tap("/open/cmd_com/send_btn");
    owner.Object().DestroyImmediate();
    DebugConsole::ExecuteCommand("lost");
    EXPECT_THAT(TakeLog(), ::testing::ElementsAre("got  A  b", "got c"));

    // Helpers for handlers that parse the line. If the closing bracket is missing, the text ends with the line.
    const std::string line = "say (it";
    EXPECT_EQ(Command::Substring(line, Command::IndexOf(line, '(', 0), Command::IndexOf(line, ')', 4)), "(it");
    constexpr int kNoDelimiter = -1;
    EXPECT_EQ(Command::CheckDelimiter('['), 2) << "should return the index of the kind of bracket";
    EXPECT_EQ(Command::CheckDelimiter(']'), kNoDelimiter) << "only opening brackets count";
}

}  // namespace Quillory
