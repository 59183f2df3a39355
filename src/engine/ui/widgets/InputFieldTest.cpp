#include "engine/ui/widgets/InputField.h"

#include "engine/ui/testing/UITest.h"

namespace Quillory {

class InputFieldTest : public UITest {
protected:
    InputFieldTest() {
        field.onValueChanged.AddListener({this, [this](const std::string& text) { heard.push_back(text); }});
        field.onEndEdit.AddListener({this, [this](const std::string& text) { heard.push_back("end " + text); }});
        RunFrames(1);
    }

    void PressKeys(std::initializer_list<KeyCode> keys, KeyCode held = KeyCode::None) {
        Keyboard::Press(held);
        for (const KeyCode key : keys) {
            Keyboard::Press(key);
            Keyboard::Release(key);
        }
        Keyboard::Release(held);
        RunFrames(1);
    }
    void TypeText(std::string_view text) {
        Keyboard::Type(text);
        RunFrames(1);
    }

    /// Creates a field in the middle of the screen, five Chinese characters wide and two lines high.
    InputField& MakeField(const std::string& name, const std::string& more) {
        return *Make(R"({"name": ")" + name + R"(", "rect": {"size": [100, 50]}, "Image": {},
            "InputField": {"textComponent": "Text", "placeholder": "Hint")" +
                     more + R"(}, "children": [
                {"name": "Text", "rect": {"size": [100, 50]}, "RichText": {"fontSize": 20}},
                {"name": "Hint", "rect": {"size": [100, 50]}, "Text": {"text": "Name"}}]})")
                    .GetComponent<InputField>();
    }

    InputField& field = MakeField("Name", "");
    Label& label = *field.TextComponent();
    /// Each new text of the field and, after "end ", the text at the end of each edit.
    std::vector<std::string> heard;
};

TEST_F(InputFieldTest, ReceivesKeysFromTapUntilEditEnds) {
    // Before the field is tapped, it ignores the keyboard.
    TypeText("x");
    EXPECT_TRUE(field.Placeholder()->Enabled());
    EXPECT_TRUE(ui.Type("Canvas/Name", "ệ守"));
    EXPECT_FALSE(field.Placeholder()->Enabled());
    EXPECT_EQ(Keyboard::TextReceiver(), &field);

    // Delete the first character. The second Backspace has nothing to delete, and Delete comes after the edit.
    PressKeys({KeyCode::Left, KeyCode::Backspace, KeyCode::Backspace, KeyCode::KeypadEnter, KeyCode::Delete});
    EXPECT_FALSE(Keyboard::TextReceiver());
    EXPECT_TRUE(ui.Type("Canvas/Name", "<b>"));
    EXPECT_EQ(label.Layout().Characters().size(), 4u) << "typed tags should be plain text";
    ui.TapAt({5, 5});
    const std::vector<std::string> expected = {"ệ",   "ệ守",  "守",    "end 守",      // Enter ends the first edit,
                                               "守<", "守<b", "守<b>", "end 守<b>"};  // and a tap elsewhere the second.
    EXPECT_EQ(heard, expected);
}

TEST_F(InputFieldTest, ChecksReplaceOrRemoveTypedCharacters) {
    constexpr char32_t kRemoved = 0;
    const auto capitalise = [](const std::string&, int, char32_t c) { return c == U'a' ? U'A' : c; };
    const auto allowCapitalOnlyAtStart = [](const std::string&, int index, char32_t c) {
        return c == U'A' && index > 0 ? kRemoved : c;
    };
    field.AddCheck({this, capitalise});
    field.AddCheck({this, allowCapitalOnlyAtStart});
    EXPECT_TRUE(ui.Type("Canvas/Name", "aab"));
    EXPECT_EQ(heard, (std::vector<std::string>{"A", "Ab"}));
}

TEST_F(InputFieldTest, LimitsLengthInUtf16Units) {
    // An emoji has two units, so the second one doesn't fit. The line break is dropped, because the field has one line.
    field.SetCharacterLimit(4);
    EXPECT_TRUE(ui.Type("Canvas/Name", "a\n😀😀bc"));
    EXPECT_EQ(field.GetText(), "a😀b");

    // Select everything, and replace it.
    PressKeys({KeyCode::A}, KeyCode::LeftControl);
    TypeText("z");
    EXPECT_EQ(heard, (std::vector<std::string>{"a", "a😀", "a😀b", "z"}));
}

TEST_F(InputFieldTest, LimitsAndRepairsTextOfCaller) {
    field.SetCharacterLimit(4);
    // The emoji doesn't fit, so the second call changes nothing. An invalid byte is replaced.
    field.SetText("123😀");
    field.SetText("123");
    field.SetText("\xFF");
    EXPECT_EQ(heard, (std::vector<std::string>{"123", "\uFFFD"}));
}

TEST_F(InputFieldTest, ShowsTextAroundCaret) {
    EXPECT_TRUE(ui.Type("Canvas/Name", "一二三四五六七八"));
    EXPECT_EQ(label.GetText(), "四五六七八") << "the caret is at the end, and there is room for five characters";
    PressKeys({KeyCode::Escape});
    EXPECT_EQ(label.GetText(), "一二三四五") << "should show the start again when the edit ends";
}

TEST_F(InputFieldTest, DeletesSelectedText) {
    EXPECT_TRUE(ui.Type("Canvas/Name", "一二三四五六七八"));
    // Each character is 20 pixels wide, and 五 begins 30 pixels to the left of the field's centre. Drag over 五 and 六,
    // then extend the selection to 七 with the keyboard.
    ui.PressAt({kScreenCentre.x - 28, kScreenCentre.y + 10});
    ui.Move({2 * 20, 0}, /*frames=*/2);
    ui.Release();
    PressKeys({KeyCode::Right}, KeyCode::LeftShift);
    PressKeys({KeyCode::Delete});
    EXPECT_EQ(field.GetText(), "一二三四八");
    EXPECT_EQ(label.GetText(), "一二三四八");
}

TEST_F(InputFieldTest, CaretBlinksAtItsPosition) {
    EXPECT_TRUE(ui.Type("Canvas/Name", "一二三四五"));
    PressKeys({KeyCode::Left});
    const auto quads = [&] { return label.GetMesh().vertices.size() / 4; };
    // The quad of the caret comes after those of the five characters.
    ASSERT_EQ(quads(), 6u);
    EXPECT_EQ(label.GetMesh().vertices[5 * 4].position.x, -50 + 4 * 20) << "should be behind the fourth character";
    // The caret is visible for half a second, and then hidden for as long.
    RunFrames(kFramesPerSecond * 2 / 3);
    EXPECT_EQ(quads(), 5u);
}

TEST_F(InputFieldTest, ReportsCaretAreaForInputMethods) {
    EXPECT_TRUE(ui.Type("Canvas/Name", "一二三四五六七八"));
    PressKeys({KeyCode::Left});
    const Rect& caret = Keyboard::CaretArea();
    // The field shows five characters, each 20 pixels wide. The caret is behind the fourth one.
    EXPECT_EQ(caret.x, kScreenCentre.x - 50 + 4 * 20);
    // The text is in the upper half of the field, which is 50 pixels high.
    EXPECT_NEAR(caret.YMax(), kScreenCentre.y + 25, 1);
    EXPECT_NEAR(caret.height, 25, 5);
}

TEST_F(InputFieldTest, ScrollsThroughSeveralLines) {
    // A line has room for five characters, and the field for two lines.
    InputField& note = MakeField("Note", R"(, "multiLine": true)");
    EXPECT_TRUE(ui.Type("Canvas/Note", "一二三四五六七"));
    PressKeys({KeyCode::Return});
    TypeText("八");
    EXPECT_EQ(note.TextComponent()->GetText(), "六七\n八");

    // The lines are 一二三四五, 六七 and 八, and the caret is at the end. Move it up to the first line, where it comes
    // after 一, and delete 二. This moves 六 to the first line. Then add a character at the end of the second one.
    PressKeys({KeyCode::Up, KeyCode::Up, KeyCode::Delete, KeyCode::Down, KeyCode::End});
    TypeText("!");
    EXPECT_EQ(note.GetText(), "一三四五六七!\n八");
    // The field shows the line with the caret, and the one before it.
    EXPECT_EQ(note.TextComponent()->GetText(), "一三四五六七!");
}

TEST_F(InputFieldTest, FieldClearedByListenerStaysSelected) {
    InputField& line = MakeField("Line", R"(, "keepsFocus": true)");
    line.onKeyDown.AddListener({this, [&](KeyCode key) {
                                    if (key == KeyCode::Return) line.SetText("");
                                }});
    EXPECT_TRUE(ui.Type("Canvas/Line", "go"));
    PressKeys({KeyCode::Return});
    TypeText("on");
    EXPECT_EQ(line.GetText(), "on");
}

TEST_F(InputFieldTest, ListenerMayDestroyField) {
    InputField& line = MakeField("Line", "");
    line.onValueChanged.AddListener({this, [&](const std::string&) { line.Object().DestroyImmediate(); }});
    EXPECT_TRUE(ui.Type("Canvas/Line", "abc"));
    EXPECT_FALSE(Keyboard::TextReceiver());
}

TEST_F(InputFieldTest, HidingFieldEndsEdit) {
    field.onValueChanged.AddListener({this, [&](const std::string&) { field.Object().SetActive(false); }});
    EXPECT_TRUE(ui.Type("Canvas/Name", "ab"));
    EXPECT_EQ(heard, (std::vector<std::string>{"a", "end a"})) << "should ignore the second letter";
}

}  // namespace Quillory
