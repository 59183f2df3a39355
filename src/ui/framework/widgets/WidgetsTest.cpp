#include <set>

#include "engine/application/Screen.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/layout/GridLayout.h"
#include "engine/ui/testing/UITest.h"
#include "platform/store/AppOpener.h"
#include "ui/framework/effects/GraphicControllers.h"
#include "ui/framework/inputs/DatePicker.h"
#include "ui/framework/inputs/InputLimits.h"
#include "ui/framework/inputs/PressListeners.h"
#include "ui/framework/listeners/SingleTouchScrollRect.h"
#include "ui/framework/screen/UILimitScreen.h"
#include "ui/framework/widgets/LinkText4UGUI.h"
#include "ui/framework/widgets/ProgressBar.h"

namespace Quillory {

class WidgetsTest : public UITest {
protected:
    WidgetsTest() {
        const auto picture = std::make_shared<Texture>(200, 100);
        AssetPaths::Put("Plain", std::make_shared<Sprite>(picture));
        AssetPaths::Put("Sliced", std::make_shared<Sprite>(
                                      picture, SpriteInfo{.rect = {100, 0, 100, 70}, .border = {20, 10, 30, 10}}));
        AssetPaths::Put("Material/ProgressBar", std::make_shared<Material>());
    }

    SceneObject& Show(const std::string& members) {
        if (const Transform* last = canvasTransform.Find("Thing")) last->Object().DestroyImmediate();
        SceneObject& object = Make(R"({"name": "Thing", )" + members + "}");
        RunFrames(2);
        return object;
    }

    struct ImageMesh {
        size_t triangles;
        /// Positions of the vertices along both axes.
        std::set<float> columns, rows;
    };
    /// Shows an image of 200 x 100 with the given members, and compares its mesh. The borders of the sprite "Sliced"
    /// are 20 wide on the left, 30 on the right, and 10 at the top and bottom.
    void ExpectMesh(const std::string& members, const ImageMesh& expected) {
        SCOPED_TRACE(members);
        const VertexStream& mesh =
            Show(R"("rect": {"size": [200, 100], "pivot": [0, 0]}, )" + members).GetComponent<Image>()->GetMesh();
        std::set<float> columns, rows;
        for (const UIVertex& vertex : mesh.vertices) {
            columns.insert(std::round(vertex.position.x));
            rows.insert(std::round(vertex.position.y));
        }
        EXPECT_EQ(mesh.indices.size(), expected.triangles * 3);
        EXPECT_EQ(columns, expected.columns);
        EXPECT_EQ(rows, expected.rows);
    }

    Transform& canvasTransform = SceneObject::Find("Canvas")->GetTransform();
};

TEST_F(WidgetsTest, NamesAreCutOffByWeightOfCharacters) {
    // Names are cut off at a length of 14, in which some characters count as 2. This depends on the type. Surrogate
    // pairs are never split.
    using enum InputFieldCharacterLimit::SplitType;
    constexpr auto kUnknownType = InputFieldCharacterLimit::SplitType(0);
    const struct {
        InputFieldCharacterLimit::SplitType type;
        std::string text, left;
    } names[] = {{ASCII, "abcdefghijklmnop", "abcdefghijklmn"}, {ASCII, "????????", "???????"},
                 {GB, "一二三四五六七八", "一二三四五六七"},    {Unicode, "éééééééééééééé一", "éééééééééééééé"},
                 {UTF8, "abcdefghijkl😀", "abcdefghijkl"},      {kUnknownType, "a", ""}};
    for (const auto& [type, text, left] : names) {
        auto& field = *Show(Format(R"("InputField": {{"onValueChanged": {{"object": ".", "method": "Check"}}}},
            "InputFieldCharacterLimit": {{"input": ".", "m_SplitType": {0}}})",
                                   int(type)))
                           .GetComponent<InputField>();
        field.SetText(text);
        EXPECT_EQ(field.GetText(), left);
    }
}

TEST_F(WidgetsTest, EmojiAreRejectedWhileTypingAndTextIsCutOffAtEnd) {
    auto& field =
        *Show(
             R"("Image": {}, "InputField": {"textComponent": "Label"}, "InputFieldValidateLimit": {"CharacterLimit": 4},
        "children": [{"name": "Label", "Text": {}}])")
             .GetComponent<InputField>();
    ASSERT_TRUE(ui.Type("Canvas/Thing", "a😀bc一de"));
    EXPECT_EQ(field.GetText(), "abc一de");
    field.Deactivate();
    EXPECT_EQ(field.GetText(), "abc") << "the Chinese character should count as 2";
}

TEST_F(WidgetsTest, LengthLimitRemovesEmoji) {
    auto& filter = *Show(R"("InputField": {}, "InputFieldLengthLimit": {})").GetComponent<InputFieldLengthLimit>();
    // The digit 1 in the shape of a key is an emoji. The plain 2 and the plain star stay.
    filter.OnValChange("1\uFE0F\u20E32\u2B50");
    EXPECT_TRUE(filter.GetComponent<InputField>()->GetText().ends_with("2\u2B50"));
    EXPECT_EQ(filter.GetComponent<InputField>()->GetText().find('1'), std::string::npos);
}

TEST_F(WidgetsTest, ChatMessagesLoseEmojiControlCharactersAndOuterSpaces) {
    auto& chat = *Show(R"("InputField": {}, "ChatWindowTextlimit": {"iptMsg": "."})").GetComponent<InputField>();
    const std::pair<const char*, const char*> messages[] = {{"  ba\td 😀word ", "bad word"},
                                                            {"\u3000你好\u3000世界\u3000 ", "你好\u3000世界"},
                                                            {"\u00A0", ""},
                                                            {"😀\u3000😀", ""}};
    for (const auto& [typed, left] : messages) {
        chat.onEndEdit.Invoke(typed);
        EXPECT_EQ(chat.GetText(), left);
    }
}

TEST_F(WidgetsTest, HeldButtonRepeatsAndLongPressIsReported) {
    SceneObject& object = Show(R"("Image": {}, "ButtonPress": {}, "LongPressListener": {"durationThreshold": 0.4})");
    std::string heard;
    object.GetComponent<ButtonPress>()->onClick = {this, [&](SceneObject&) { heard += "click "; }};
    LongPressListener::Get(object).onLongPress = {this, [&](SceneObject&, Vector2) { heard += "long "; }};
    LongPressListener::Get(object).onLongPressRelease = {this, [&](SceneObject&) { heard += "release "; }};
    // Hold the button for 0.6 seconds, in steps of 0.15. It clicks immediately, and then every 0.2 seconds: in the
    // steps at 0.3 and 0.6. After 0.4 seconds, this is a long press.
    ASSERT_TRUE(ui.Press("Canvas/Thing"));
    RunFrames(4, 0.15f);
    EXPECT_EQ(std::exchange(heard, ""), "click click long click ");
    ui.Release();
    RunFrames(4, 0.15f);
    EXPECT_EQ(heard, "release release ") << "lifting the finger should count as release and as exit";
    LongPressListener::Get(object).onLongPressRelease = nullptr;
}

TEST_F(WidgetsTest, OnlyFirstFingerDragsViewByItsItem) {
    auto& view = *Show(R"("rect": {"size": [200, 200]}, "SingleTouchScrollRect": {"content": "Item", "inertia": false},
        "children": [{"name": "Item", "rect": {"size": [200, 900]}, "Image": {}, "PointerUpDownListenerForScrollView": {}}])")
                      .GetComponent<ScrollRect>();
    constexpr int kFirstFinger = 0, kSecondFinger = 1;
    int taps = 0;
    At<PointerUpDownListenerForScrollView>("Thing/Item").onPointerUp_NoDrag = {this, [&](SceneObject&) { ++taps; }};
    ASSERT_TRUE(ui.Drag("Canvas/Thing/Item", {0, 80}, /*frames=*/4, kSecondFinger));
    EXPECT_EQ(view.Content()->AnchoredPosition().y, 0);
    ASSERT_TRUE(ui.Drag("Canvas/Thing/Item", {0, 80}, /*frames=*/4, kFirstFinger));
    EXPECT_GT(view.Content()->AnchoredPosition().y, 40);
    ASSERT_TRUE(ui.Tap("Canvas/Thing/Item"));
    EXPECT_EQ(taps, 1) << "the drags shouldn't count as taps";
}

TEST_F(WidgetsTest, DatePickerColumnsAreDraggedSeparately) {
    clock.SetWall(1'560'600'000'000);  // The middle of June 2019.
    Show(R"("children": [
        {"name": "month", "rect": {"at": [-200, 0]}, "Image": {}, "DatePicker": {}, "DatePickerMove": {}, "children": [{"name": "-4", "Text": {}}]},
        {"name": "year", "Image": {}, "DatePicker": {}, "DatePickerMove": {}, "children": [{"name": "0", "Text": {}}, {"name": "-1", "Text": {}}]}])");
    // Labels have numbers as names, which determine what they show. For months, -4 is the current month, and -3 the
    // next one. For years, 0 is the current year, and -1 the next one.
    EXPECT_EQ(At<Text>("Thing/month/-4").GetText(), "06");
    EXPECT_EQ(At<Text>("Thing/year/0").GetText(), "2019");
    EXPECT_FALSE(ObjectAt("Thing/year/-1").ActiveSelf()) << "2020 is after the last year";

    // In each frame with a movement of at least 5 pixels, a column turns by one. Dragging down (-) leads to earlier
    // months, dragging up (+) to earlier years.
    const auto drag = [&](const char* column, float distancePerFrame, int frames) {
        ASSERT_TRUE(ui.Press(column));
        ui.Move({0, distancePerFrame * float(frames)}, frames);
        ui.Release();
    };
    drag("Canvas/Thing/month", -6, 11);
    drag("Canvas/Thing/year", 6, 3);
    drag("Canvas/Thing/year", 3, 6);  // Too slow.
    EXPECT_EQ(At<Text>("Thing/month/-4").GetText(), "07") << "11 months before June";
    EXPECT_EQ(At<Text>("Thing/year/0").GetText(), "2016") << "3 years before 2019";
}

TEST_F(WidgetsTest, LinkOpensFromBothOfItsLines) {
    std::vector<std::string> opened;
    Runtime::State<AppOpener>().opener = [&](const std::string& url) { opened.push_back(url); };
    auto& label = *Show(R"("rect": {"size": [400, 200]}, "LinkText4UGUI": {"fontSize": 30,
        "text": "😀 <a href=a b>no <a href=https://x.test>one\ntwo</a> end"})")
                       .GetComponent<LinkText4UGUI>();
    ASSERT_EQ(label.Links().size(), 1u);
    const auto link = label.Links()[0];
    // The invalid link is shown as text. The link begins after these UTF-16 code units, each with four vertices.
    EXPECT_EQ(link.startIndex, 4 * std::ssize(std::u16string_view(u"😀 <a href=a b>no ")));
    ASSERT_GE(link.boxes.size(), 2u) << "should have an area for each line";
    // Tap each line, and an empty corner of the label.
    const Vector2 middle = UIDriver::MiddleOf(label.Object()), emptyCorner{190, -90};
    for (const Vector2 place : {link.boxes.front().Center(), link.boxes.back().Center(), emptyCorner})
        ui.TapAt(middle + place);
    EXPECT_EQ(opened, std::vector<std::string>(2, "https://x.test"));
}

TEST_F(WidgetsTest, SlicedBarIsCutOffBySpritePixels) {
    auto& bar =
        *Show(
             R"("ProgressBar": {}, "children": [{"name": "Foreground", "rect": {"size": [1000, 70]}, "Image": {"sprite": "Sliced"}}])")
             .GetComponent<ProgressBar>();
    // The sprite covers the columns 100 to 200 of the texture. Its borders, which are 20 and 30 wide, keep this width
    // in the bar of 1000 units. The middle is stretched: 50 columns fill the other 950 units.
    const std::pair<float, float> cases[] = {{0, 100},
                                             {10 / 1000.0f, 100 + 10},
                                             {(20 + 950 / 2) / 1000.0f, 100 + 20 + 50 / 2},
                                             {(1000 - 10) / 1000.0f, 200 - 10},
                                             {1.5f, 200}};
    for (const auto& [value, column] : cases) {
        bar.SetValue(value);
        EXPECT_NEAR(bar.mtrlForeground()->GetFloat("fillAmount") * 200, column, 0.01f) << value;
    }
}

TEST_F(WidgetsTest, MirrorImageAddsMirroredCopies) {
    // The image is shrunk to the left half. The other half shows its mirror image.
    ExpectMesh(R"("Image": {"sprite": "Plain"}, "MirrorImage": {})",
               {.triangles = 4, .columns = {0, 100, 200}, .rows = {0, 100}});
    // With type 1, the image is shrunk to a quarter, which is 100 x 50. Each quarter consists of nine quads, because
    // the image is sliced: the borders of the sprite are 20 wide on the left, 30 on the right, and 10 at the top and
    // bottom.
    ExpectMesh(
        R"("Image": {"sprite": "Sliced"}, "MirrorImage": {"m_type": 1})",
        {.triangles = 4 * 9 * 2, .columns = {0, 20, 70, 100, 130, 180, 200}, .rows = {0, 10, 40, 50, 60, 90, 100}});
    // Images that are neither simple nor sliced stay as they are.
    ExpectMesh(R"("Image": {"sprite": "Plain", "type": "filled", "fillAmount": 0.25}, "MirrorImage": {})",
               {.triangles = 2, .columns = {0, 50}, .rows = {0, 100}});
}

TEST_F(WidgetsTest, CircleWithFourEdgesIsDiamond) {
    ExpectMesh(R"("Image": {"sprite": "Plain"}, "CircleClip": {"EdgeCount": 4})",
               {.triangles = 4, .columns = {0, 100, 200}, .rows = {0, 50, 100}});
}

TEST_F(WidgetsTest, TiledImageRepeatsMiddleOfSprite) {
    // The middle of the sprite is 50 x 50. Rows of it start every 60 units: one from 10 to 60, and one from 70 to the
    // upper border at 90. Each row has 3 quads, with the left and the right border. The upper and the lower border have
    // 5 quads each, with the corners.
    ExpectMesh(
        R"("Image": {"sprite": "Sliced"}, "UICustomImageTile": {"rowHeight": 60})",
        {.triangles = (2 * 3 + 2 * 5) * 2, .columns = {0, 20, 70, 120, 170, 200}, .rows = {0, 10, 60, 70, 90, 100}});
}

TEST_F(WidgetsTest, ControllerIgnoresLabelThatWasMovedAway) {
    auto& fader =
        *Show(
             R"("GraphicAlphaController": {"alpha": 0.5}, "children": [{"name": "Stays", "active": false, "Image": {}}, {"name": "Leaves", "Text": {}}])")
             .GetComponent<GraphicAlphaController>();
    // The controller sets the opacity of all graphics below it, even of inactive ones. Move one of them elsewhere.
    Text& label = At<Text>("Thing/Leaves");
    label.GetTransform().SetParent(&canvasTransform);
    fader.SetAlpha(0.25f);
    RunFrames(1);
    EXPECT_EQ(At<Image>("Thing/Stays").DrawAlpha(), 0.25f);
    EXPECT_EQ(label.DrawAlpha(), 0.5f);
}

TEST_F(WidgetsTest, PanelEnvelopesScreenOrFitsInIt) {
    // The panel has an aspect ratio of 16 : 9, and the screen is wider.
    Screen::SetSize(2400, 1080);
    for (const auto& [mode, size] :
         {std::pair("envelopeScreen", Vector2{2400, 2400 * 9 / 16}), {"fitInScreen", {1080 * 16 / 9, 1080}}}) {
        const auto* rect = Show(Format(R"("UIAdaptScreen": {{"m_AdaptMode": "{0}", "m_AdaptRatio": 1.7777778}})", mode))
                               .GetComponent<RectTransform>();
        EXPECT_LT(Distance(rect->Size(), size), 0.01f) << mode;
    }
}

TEST_F(WidgetsTest, RowIsCentredOnlyInWiderView) {
    // The three cells and their gaps are 320 wide.
    for (const auto& [viewWidth, alignment] : {std::pair(320, Alignment::Left), {700, Alignment::Center}}) {
        const std::string cell = R"({"name": "Cell", "LayoutElement": {"width": 100}})";
        Show(Format(R"("rect": {{"size": [{0}, 100]}}, "children": [
            {{"name": "Row", "RowLayout": {{"spacing": 10}}, "LayoutAlignmentReviser": {{"rectMask": "."}}, "children": [{1}, {1}, {1}]}}])",
                    viewWidth, cell));
        EXPECT_EQ(At<LayoutGroup>("Thing/Row").ChildAlignment(), alignment);
    }
}

TEST_F(WidgetsTest, GridHasOnlyColumnsThatFitInView) {
    // The grid has up to five columns. Each counts 110 units, because the last one also counts with its gap.
    for (const auto& [viewWidth, columns] : {std::pair(320, 2), {700, 5}}) {
        Show(Format(R"("rect": {{"size": [{0}, 100]}}, "children": [
            {{"name": "Grid", "GridLayout": {{"spacing": [10, 0], "constraint": "columns", "count": 5}}, "LayoutConstraintReviser": {{"rectMask": "."}}}}])",
                    viewWidth));
        EXPECT_EQ(At<GridLayout>("Thing/Grid").ConstraintCount(), columns);
    }
}

TEST_F(WidgetsTest, PanelStaysAboveLineUntilDisabled) {
    auto& limit = *Show(R"("UILimitScreen": {"bottomLimt": "Line", "limitUI": "Panel", "limitUIBottom": "Panel"},
        "children": [{"name": "Line", "rect": {}}, {"name": "Panel", "rect": {"at": [0, -30]}}])")
                       .GetComponent<UILimitScreen>();
    limit.Limit();
    At<RectTransform>("Thing/Line").SetAnchoredPosition({0, 20});
    limit.Limit();
    EXPECT_EQ(At<RectTransform>("Thing/Panel").AnchoredPosition().y, 20);
    limit.Object().SetActive(false);
    EXPECT_EQ(At<RectTransform>("Thing/Panel").AnchoredPosition().y, -30) << "should return to its old position";
}

}  // namespace Quillory
