#include "assets/bundle/TextAsset.h"
#include "core/lua/ScriptTest.h"
#include "engine/application/Screen.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/text/Text.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/layout/GridLayout.h"
#include "engine/ui/widgets/InputField.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/helpers/AtlasConfig.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/framework/helpers/LayoutHelpers.h"
#include "ui/framework/helpers/TextHelpers.h"
#include "ui/framework/helpers/TweenHelpers.h"

namespace Quillory {

class UIHelpersTest : public ScriptTest {
protected:
    void SetUp() override {
        Start();
        const auto picture = std::make_shared<Texture>(64, 32);
        picture->SetName("atlas_common-0");
        AssetPaths::Put("Icon", std::make_shared<Sprite>(picture));
    }

    /// Creates an object that scripts can access as `go`.
    SceneObject& Make(const std::string& members) {
        SceneObject& object = ObjectTemplate::Parse(R"({"name": "Thing", )" + members + "}", "Thing")->Instantiate();
        SetGlobal("go", &object);
        return object;
    }
    /// Returns the JSON of children with sizes of 20 x 20, 30 x 30, and so on, followed by the text `last`.
    static std::string Children(int count, const char* last = "") {
        std::string list;
        for (int i = 0; i < count; ++i)
            list += Format(R"({0}{{"name": "C", "rect": {{"size": [{1}, {1}]}}}})", i ? "," : "", 20 + 10 * i);
        return R"(, "children": [)" + list + last + "]";
    }
    static Vector2 SizeOf(const SceneObject& object) { return RectTransform::Of(object.GetTransform())->SizeDelta(); }
};

TEST_F(UIHelpersTest, ScriptsResizeGroupsToFitChildren) {
    const char* const hidden = R"(, {"name": "Hidden", "active": false, "rect": {}})";
    const struct {
        std::string members, call;
        Vector2 size;
    } cases[] = {
        // Three columns and three rows.
        {R"("GridLayout": {"cell": [100, 50], "spacing": [10, 5], "constraint": "columns", "count": 3})" +
             Children(7, hidden),
         "ResetGridLayoutSize(go, true, true)",
         {3 * 100 + 2 * 10, 3 * 50 + 2 * 5}},
        // As many columns as fit into the width, and two rows. Only the height is changed.
        {R"("rect": {"size": [330, 1]}, "GridLayout": {"cell": [100, 50], "spacing": [10, 0], "padding": 5})" +
             Children(5),
         "ResetGridLayoutSize(go, false, true)",
         {330, 2 * 50 + 2 * 5}},
        // At least one row.
        {R"("GridLayout": {"cell": [100, 50], "constraint": "rows", "count": 0})" + Children(2),
         "ResetGridLayoutSize(go, true, true)",
         {2 * 100, 50}},
        // Any number of columns would fit, because the cells are on top of each other. Use a single one.
        {R"("GridLayout": {"cell": [10, 50], "spacing": [-10, 0]})" + Children(2),
         "ResetGridLayoutSize(go, true, true)",
         {10, 2 * 50}},
        {R"("ColumnLayout": {"spacing": 5, "padding": 10})" + Children(3),
         "ResetVerticalLayoutSize(go, true)",
         {100, 20 + 30 + 40 + 2 * 5 + 2 * 10}},
        // A hidden child takes up no space, but the spacing before it does.
        {R"("RowLayout": {"spacing": 5, "padding": 10})" + Children(3, hidden),
         "ResetHorizontalLayoutSize(go, true)",
         {20 + 30 + 40 + 3 * 5 + 2 * 10, 100}},
    };
    for (const auto& [members, call, size] : cases) {
        const SceneObject& object = Make(members);
        EXPECT_EQ(Eval("Util." + call), "");
        EXPECT_EQ(SizeOf(object), size) << members;
    }

    // `go` is still the last row, which is 125 wide. Scripts can pass the object or its components.
    for (const char* target : {"go", "go.transform", "go:GetComponent('RectTransform')"}) {
        EXPECT_EQ(Eval(Format("return Util.GetSizeDeltaWidth({0})", target)), "125");
    }
    EXPECT_EQ(Eval("return Util.GetSizeDeltaWidth(nil)"), "0");
    EXPECT_EQ(Eval("return (pcall(Util.ResetGridLayoutSize, go, true, true))"), "false") << "there is no grid";
    EXPECT_EQ(Eval("return Util.GetCanvasSortOrder(go.transform)"), "0");
    EXPECT_EQ(TakeErrors().size(), 1u) << "there is no canvas";
}

TEST_F(UIHelpersTest, TipsAndWindowsAreAligned) {
    RectTransform& button = *Make(R"("rect": {"at": [300, 200], "size": [80, 40]})").GetComponent<RectTransform>();
    RectTransform& tip = *Make(R"("rect": {})").GetComponent<RectTransform>();
    // Scripts pass the direction from the button to the tip as numbers. The horizontal distance of a tip is fixed. The
    // vertical one is half the button's height, here multiplied by a scale of 2.
    constexpr int kAbove = 1, kRight = 3, kLeft = 1;
    constexpr float kTipDistance = 103;
    SetTipsPopPosition(button, tip, kAbove, kRight, 2);
    EXPECT_EQ(tip.AnchoredPosition(), (Vector2{300 + kTipDistance, 200 + 40}));
    UIOffsetWidth(tip, button, kLeft);
    EXPECT_EQ(tip.AnchoredPosition(), (Vector2{300 - 80 / 2, 200})) << "should be at the button's left edge";
    EXPECT_EQ(SwitchToRectTransform(button, tip), (Vector2{300, 200}));

    // Windows keep the horizontal safe insets: 5 % of the screen's width on the left, and 10 % on the right.
    Screen::SetSize(2400, 1080);
    Screen::SetSafeInsets(120, 50, 240, 50);
    InitObjRectTransform(&tip.Object(), false);
    EXPECT_EQ(tip.AnchorMin(), (Vector2{0.05f, 0}));
    EXPECT_EQ(tip.AnchorMax(), (Vector2{0.9f, 1}));
}

// The strings contain the path of a sprite, a position and, for the first function, a scale.
TEST_F(UIHelpersTest, IconStringsSetPositionAndScale) {
    const SceneObject& object = Make(R"("Image": {})");
    Eval("Util.SetImageWithScaleAndPos(go:GetComponent('Image'), 'Icon|1.5|2|3|4|5|6')");
    EXPECT_TRUE(object.GetComponent<Image>()->OverrideSprite());
    EXPECT_EQ(SizeOf(object), (Vector2{64, 32})) << "should be the size of the sprite";
    EXPECT_EQ(object.GetTransform().LocalPosition(), (Vector3{1.5f, 2, 3}));
    EXPECT_EQ(object.GetTransform().LocalScale(), (Vector3{4, 5, 6}));
}

// `SetWeaponImage` also takes the image of the weapon's shadow, here none, and whether to resize the images to the
// sprite.
TEST_F(UIHelpersTest, InvalidIconStringsHideWeaponOrAreRejected) {
    const Image& image = *Make(R"("Image": {})").GetComponent<Image>();
    Eval("image = go:GetComponent('Image') Util.SetWeaponImage('Icon|1|2', image, nil, true)");
    EXPECT_FALSE(image.ActiveSprite()) << "should ignore an incomplete position";
    Eval("Util.SetWeaponImage('', image, nil, true)");
    EXPECT_EQ(image.GetTransform().LocalScale(), Vector3()) << "an empty string should hide the image";
    EXPECT_EQ(Eval("return (pcall(Util.SetWeaponImage, 'Icon|1|x|3', image, nil, true))"), "false")
        << "should throw an error for an invalid number";
}

TEST_F(UIHelpersTest, MaterialsOfImagesAreAssets) {
    Image& image = *Make(R"("Image": {"sprite": "Icon"})").GetComponent<Image>();
    SetImageGrayChild(&image.Object(), true);
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"gray is null"}) << "there is no material for grey images";
    const auto atlasMaterial = std::make_shared<Material>();
    AssetPaths::Put("Atlas/atlas_common/atlas_common-0_mat", atlasMaterial);
    EXPECT_EQ(GetMaterialForSpriteRenderer(image.ActiveSprite()), atlasMaterial);
}

TEST_F(UIHelpersTest, EachCharacterBecomesColoredSprite) {
    EXPECT_EQ(StrToSprite("1é", {255, 128, 0, 255}),
              R"(<sprite name="1" color=#FF8000FF><sprite name="é" color=#FF8000FF>)");
}

TEST_F(UIHelpersTest, AtlasReaderMergesListsAndRejectsInvalidData) {
    const auto read = [](const std::string& atlases) {
        return LoadAtlasConfig(ReadAsset<TextAsset>("<r>" + atlases + "</r>").get());
    };
    // An atlas with one sprite, which is named "n".
    const std::string atlas =
        R"(<Atlas name="a"><s name="n" path="p" border="1,2,3,4" pivot="0.5,1" atlas_path="Assets/Res/UI/c.png"/></Atlas>)";
    const SprInfo sprite = ToSpritConfig(read(atlas)).at("p");
    EXPECT_EQ(sprite.atlas_path, "UI/c");
    EXPECT_EQ(sprite.pivot, (Vector2{0.5f, 1}));
    EXPECT_FALSE(sprite.sprMD5);

    // If an atlas is listed twice, it contains the sprites of both lists. Here, they have the same path, which isn't
    // allowed in the second step.
    EXPECT_EQ(read(atlas + atlas).at("a").size(), 2u);
    EXPECT_THROW(ToSpritConfig(read(atlas + atlas)), Error);

    // Replace a part of the valid text to make it invalid.
    for (const auto& [from, to] :
         {std::pair("1,2,3,4", "1,2"), {"0.5", "x"}, {" path=", " other="}, {"</Atlas>", ""}}) {
        EXPECT_THROW(read(std::string(atlas).replace(atlas.find(from), strlen(from), to)), Error) << from;
    }
}

TEST_F(UIHelpersTest, ScriptsMeasureTexts) {
    const Text& plain =
        *Make(R"("rect": {"size": [40, 20]}, "Text": {"text": "i", "fontSize": 20})").GetComponent<Text>();
    // `GetTextWidth` returns two results: the width of the widest line, which has five letters here, and the number of
    // lines that aren't empty. The 0 is only a placeholder for the second result.
    const int width = 5 * plain.GetFont().GetGlyph('W', 20)->advance;
    EXPECT_EQ(Eval("plain = go:GetComponent('Text') return Util.GetTextWidth(plain, 'i\\n\\n<b>WW</b>WWW', 0)"),
              Format("{0} 2", width));
    const int lines = (width + 39) / 40;  // Rounded up.
    EXPECT_EQ(Eval("return Util.GetTextStringHeight(plain, 'WWWWW')"), std::to_string(lines))
        << "should return the number of lines in a label that is 40 wide";
}

// For a plain label, `GetNameOverLimitRes` returns whether the text fits, and for other labels, whether it is too wide.
TEST_F(UIHelpersTest, ScriptsCheckWhetherNameFits) {
    Make(R"("rect": {"size": [40, 20]}, "Text": {"text": "i", "fontSize": 20})");
    EXPECT_EQ(Eval("return Util.GetNameOverLimitRes(go:GetComponent('Text'))"), "true");
    Make(R"("rect": {"size": [40, 20]}, "RichText": {"text": "i", "fontSize": 20})");
    EXPECT_EQ(Eval("return Util.GetNameOverLimitRes(go:GetComponent('RichText'))"), "false");
}

TEST_F(UIHelpersTest, ScriptsFormatTexts) {
    const Label& label = *Make(R"("RichText": {})").GetComponent<Label>();
    Eval("label = go:GetComponent('RichText') Util.SetTMPTextFormat(label, '{0:D2}:{1}:{2}', 1, 2, 3)");
    EXPECT_EQ(label.GetText(), "01:2:3");
    Eval("Util.SetTMPTextFormat(label, '{3}{2}{1}{0}', 'a', 'b', 7, 'c')");
    EXPECT_EQ(label.GetText(), "c7ba");
}

TEST_F(UIHelpersTest, LineBreaksOfInputBecomeSpaces) {
    InputField& field =
        *Make(R"("InputField": {"multiLine": true, "text": "a\r\nb\n\rc\n"})").GetComponent<InputField>();
    InputFieldFilterReturn(&field);
    EXPECT_EQ(GetAdvancedInputText(field), "a b c ");
    EXPECT_EQ(field.GetText(), "");
}

TEST_F(UIHelpersTest, TweensReportCompletionOnceUnlessStopped) {
    // Start three tweens, each of which takes a second: a bar fills, a label counts to 8, and an object moves. The
    // first two are delayed by half a second.
    const Image& bar = *Make(R"("Image": {"fillAmount": 0})").GetComponent<Image>();
    Eval(
        "ends = 0 function Ended() ends = ends + 1 end bar = go "
        "filling = Util.PlayProgressTween(bar:GetComponent('Image'), 1, 0.5, 1, Ended)");
    const Label& count = *Make(R"("RichText": {"text": "none"})").GetComponent<Label>();
    Eval(
        "label = go:GetComponent('RichText') "
        "counting = Util.PlayTextTweenAndCountermark(label, 8, 0.5, 1, true, Ended) "
        "Util.PlayMoveTweenAndEnableButton({go.transform, bar.transform}, {bar.transform}, 1, Ended)");
    RunFrames(2, 0.25f);
    EXPECT_EQ(bar.FillAmount(), 0);

    // After a second, the movement has ended. Stop the bar, which is half full.
    RunFrames(2, 0.25f);
    EXPECT_EQ(count.GetText(), "+4");
    Eval("Util.StopTween(filling)");
    EXPECT_EQ(Eval("return ends"), "1");
    EXPECT_EQ(Eval("return Util.IsTweenPlaying(filling)"), "false");
    EXPECT_EQ(Eval("return Util.IsTweenPlaying(counting)"), "true");

    RunFrames(4, 0.25f);
    EXPECT_FLOAT_EQ(bar.FillAmount(), 0.5f);
    EXPECT_EQ(count.GetText(), "+8");
    Eval("Util.StopTween(counting) Util.StopTween(nil)");
    EXPECT_EQ(Eval("return ends"), "2") << "stopped tweens shouldn't report their end";
    EXPECT_EQ(Eval("return Util.IsTweenPlaying(nil)"), "false");

    // When a label has finished counting money, or is destroyed before, its sound is stopped.
    std::vector<uint32_t> stoppedSounds;
    Runtime::State<UIServices>().stopSound = [&](uint32_t tag) { stoppedSounds.push_back(tag); };
    Eval("Util.PlayCurrencyTextTween(label, 15999, 0, 0, 0.5, 7)");
    RunFrames(3, 0.25f);
    EXPECT_EQ(count.GetText(), "15K");
    Eval("Util.PlayCurrencyTextTween(label, 1, 0, 0, 5, 8) Util.PlayTextTween(label, 1, 0, 0.5, Ended)");
    RunFrames(1, 0.25f);
    count.Object().DestroyImmediate();
    RunFrames(4, 0.25f);
    EXPECT_EQ(stoppedSounds, (std::vector<uint32_t>{7, 8}));
    EXPECT_EQ(Eval("return ends"), "2") << "the tween of a destroyed label shouldn't report its end";

    EXPECT_EQ(Eval("return Util.GetCurrencyTextStr(9999)"), "9999");
    EXPECT_EQ(Eval("return Util.GetCurrencyTextStr(999999999)"), "999M");
    EXPECT_EQ(Eval("return Util.GetCurrencyTextStr(2147483647)"), "2B");
}

}  // namespace Quillory
