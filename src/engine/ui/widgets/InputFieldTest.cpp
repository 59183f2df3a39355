#include "engine/ui/widgets/InputField.h"

#include "engine/ui/testing/UITest.h"

namespace Quillory {

class InputFieldTest : public UITest {
protected:
    InputFieldTest() {
        field.onValueChanged.AddListener({this, [this](const std::string& text) { heard += text + ","; }});
        field.onEndEdit.AddListener({this, [this](const std::string& text) { heard += "end " + text + ","; }});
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
    std::string heard;
};

TEST_F(InputFieldTest, ReceivesKeysFromTapUntilEditEnds) {
    TypeText("x");
    EXPECT_TRUE(field.Placeholder()->Enabled());
    EXPECT_TRUE(ui.Type("Canvas/Name", "ệ守"));
    EXPECT_FALSE(field.Placeholder()->Enabled());
    EXPECT_EQ(Keyboard::TextReceiver(), &field);
    PressKeys({KeyCode::Left, KeyCode::Backspace, KeyCode::Backspace, KeyCode::KeypadEnter, KeyCode::Delete});
    EXPECT_FALSE(Keyboard::TextReceiver());
    EXPECT_TRUE(ui.Type("Canvas/Name", "<b>"));
    EXPECT_EQ(label.Layout().Characters().size(), 4u) << "typed tags should be plain text";
    ui.TapAt({5, 5});
    EXPECT_EQ(heard, "ệ,ệ守,守,end 守,守<,守<b,守<b>,end 守<b>,");
}

TEST_F(InputFieldTest, ChecksAndLimitsTypedText) {
    field.SetCharacterLimit(4);
    field.AddCheck({this, [](const std::string&, int, char32_t c) { return c == U'a' ? U'A' : c; }});
    field.AddCheck({this, [](const std::string&, int index, char32_t c) { return c == U'A' && index > 0 ? 0 : c; }});
    EXPECT_TRUE(ui.Type("Canvas/Name", "aa\n😀😀bc"));
    EXPECT_EQ(field.GetText(), "A😀b");
    PressKeys({KeyCode::A}, KeyCode::LeftControl);
    TypeText("z");
    field.SetText("123😀");
    field.SetText("123");
    field.SetText("\xFF");
    EXPECT_EQ(heard, "A,A😀,A😀b,z,123,\uFFFD,");
}

TEST_F(InputFieldTest, ShowsTextAroundCaretAndSelectsInIt) {
    EXPECT_TRUE(ui.Type("Canvas/Name", "一二三四五六七八"));
    EXPECT_EQ(label.GetText(), "四五六七八");
    ui.PressAt({960 - 28, 550});
    ui.Move({40, 0}, 2);
    ui.Release();
    PressKeys({KeyCode::Right}, KeyCode::LeftShift);
    PressKeys({KeyCode::Delete});
    EXPECT_EQ(field.GetText(), "一二三四八");
    EXPECT_EQ(label.GetText(), "一二三四八");

    const auto quads = [&] { return label.GetMesh().vertices.size() / 4; };
    ASSERT_EQ(quads(), 6u);
    EXPECT_EQ(label.GetMesh().vertices[20].position.x, 30) << "the caret should be behind the fourth character";
    RunFrames(20);
    EXPECT_EQ(quads(), 5u) << "the caret should blink";
    TypeText("九十");
    PressKeys({KeyCode::Escape});
    EXPECT_EQ(label.GetText(), "一二三四九");
}

TEST_F(InputFieldTest, ScrollsThroughSeveralLines) {
    InputField& note = MakeField("Note", R"(, "multiLine": true)");
    EXPECT_TRUE(ui.Type("Canvas/Note", "一二三四五六七"));
    PressKeys({KeyCode::Return});
    TypeText("八");
    EXPECT_EQ(note.TextComponent()->GetText(), "六七\n八");
    PressKeys({KeyCode::Up, KeyCode::Up, KeyCode::Delete, KeyCode::Down, KeyCode::End});
    TypeText("!");
    EXPECT_EQ(note.GetText(), "一三四五六七!\n八");
    EXPECT_EQ(note.TextComponent()->GetText(), "一三四五六七!");
}

TEST_F(InputFieldTest, ListenersMayClearHideOrDestroyField) {
    InputField& line = MakeField("Line", R"(, "keepsFocus": true)");
    line.onKeyDown.AddListener({this, [&](KeyCode key) { key == KeyCode::Return ? line.SetText("") : void(); }});
    EXPECT_TRUE(ui.Type("Canvas/Line", "go"));
    PressKeys({KeyCode::Return});
    TypeText("on");
    EXPECT_EQ(line.GetText(), "on");
    line.onValueChanged.AddListener({this, [&](const std::string&) { line.Object().DestroyImmediate(); }});
    TypeText("abc");
    EXPECT_FALSE(Keyboard::TextReceiver());

    field.onValueChanged.AddListener({this, [&](const std::string&) { field.Object().SetActive(false); }});
    EXPECT_TRUE(ui.Type("Canvas/Name", "ab"));
    EXPECT_EQ(heard, "a,end a,");
}

}  // namespace Quillory
