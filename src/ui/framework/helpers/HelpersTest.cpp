/*
 * Tests the UI helpers for layouts, images, texts and tweens, and the reading of atlas
 * configurations. Most helper tests build an object from JSON, let a script call a `Util` function
 * on it, and then compare the returned text or the object's new state. Others call the C++
 * function directly. Tween tests advance the time by hand in frames of a quarter of a second, so
 * the number of frames decides how far a tween has come. The atlas tests need no objects and parse
 * short XML texts.
 */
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

// Runs helpers on objects that are built from JSON. Scripts see only the newest object as `go`, so
// a test that needs an older one has to store it in another global first. Globals last from one
// `Eval` to the next within a test.
class UIHelpersTest : public ScriptTest {
protected:
    void SetUp() override {
        // Tweens get `Ended` as their callback, so `ends` tells how often one has reported its
        // end.
        Start("ends = 0 function Ended() ends = ends + 1 end");
        const auto picture = std::make_shared<Texture>(64, 32);
        // The path of the atlas material in `MaterialsOfImagesAreAssets` is built from this name.
        picture->SetName("atlas_common-0");
        AssetPaths::Put("Icon", std::make_shared<Sprite>(picture));
    }

    /// Creates an object that scripts can access as `go`.
    SceneObject& Make(const std::string& members) {
        // `members` is pasted behind the name, so it must not be empty or start with a comma.
        SceneObject& object = ObjectTemplate::Parse(R"({"name": "Thing", )" + members + "}", "Thing")->Instantiate();
        SetGlobal("go", &object);
        return object;
    }
    /// Returns the JSON of children with sizes of 20 x 20, 30 x 30, and so on, followed by the text `last`.
    static std::string Children(int count, const char* last = "") {
        std::string list;
        // Doubled braces stand for single ones in the format. The comma comes before each child
        // except the first, so `last` has to bring its own, as `kHiddenChild` does.
        for (int i = 0; i < count; ++i)
            list += Format(R"({0}{{"name": "C", "rect": {{"size": [{1}, {1}]}}}})", i ? "," : "", 20 + 10 * i);
        return R"(, "children": [)" + list + last + "]";
    }
    static Vector2 SizeOf(const SceneObject& object) { return RectTransform::Of(object.GetTransform())->SizeDelta(); }
    /// Creates the object `go`, and returns its size after a script has called the function.
    Vector2 SizeAfter(const std::string& call, const std::string& members) {
        const SceneObject& object = Make(members);
        // An empty result means that the script ran without an error and returned nothing.
        EXPECT_EQ(Eval("Util." + call), "");
        return SizeOf(object);
    }
    static constexpr const char* kHiddenChild = R"(, {"name": "Hidden", "active": false, "rect": {}})";
};

TEST_F(UIHelpersTest, ScriptsResizeGridToFitChildren) {
    const std::string threeColumns =
        R"("GridLayout": {"cell": [100, 50], "spacing": [10, 5], "constraint": "columns", "count": 3})";
    // Seven visible children in three columns fill three rows, which gives 320 x 160.
    EXPECT_EQ(SizeAfter("ResetGridLayoutSize(go, true, true)", threeColumns + Children(7, kHiddenChild)),
              (Vector2{3 * 100 + 2 * 10, 3 * 50 + 2 * 5}))
        << "should have three rows";

    const std::string fixedWidth =
        R"("rect": {"size": [330, 1]}, "GridLayout": {"cell": [100, 50], "spacing": [10, 0], "padding": 5})";
    // The padding leaves 330 - 2 * 5 = 320 units, exactly enough for three columns: 3 * 100 + 2 *
    // 10. Five children then need two rows, and the height becomes 110.
    EXPECT_EQ(SizeAfter("ResetGridLayoutSize(go, false, true)", fixedWidth + Children(5)),
              (Vector2{330, 2 * 50 + 2 * 5}))
        << "should have as many columns as fit into the width, and two rows";

    const std::string noRows = R"("GridLayout": {"cell": [100, 50], "constraint": "rows", "count": 0})";
    // A count of 0 is treated as one row, so the two children stand side by side.
    EXPECT_EQ(SizeAfter("ResetGridLayoutSize(go, true, true)", noRows + Children(2)), (Vector2{2 * 100, 50}))
        << "should have at least one row";

    // Each further column would add 10 - 10 = 0 units, so the width can't limit their number.
    // Dividing by this step would be a division by zero.
    const std::string overlappingCells = R"("GridLayout": {"cell": [10, 50], "spacing": [-10, 0]})";
    EXPECT_EQ(SizeAfter("ResetGridLayoutSize(go, true, true)", overlappingCells + Children(2)), (Vector2{10, 2 * 50}))
        << "any number of columns would fit, so there should be a single one";
}

TEST_F(UIHelpersTest, ScriptsResizeColumnAndRowToFitChildren) {
    // Only the height is fitted, to 90 + 10 + 20 = 120. The width keeps the default of 100, as
    // does the height of the row below.
    EXPECT_EQ(SizeAfter("ResetVerticalLayoutSize(go, true)",
                        R"("ColumnLayout": {"spacing": 5, "padding": 10})" + Children(3)),
              (Vector2{100, 20 + 30 + 40 + 2 * 5 + 2 * 10}));
    EXPECT_EQ(SizeAfter("ResetHorizontalLayoutSize(go, true)",
                        R"("RowLayout": {"spacing": 5, "padding": 10})" + Children(3, kHiddenChild)),
              (Vector2{20 + 30 + 40 + 3 * 5 + 2 * 10, 100}))
        << "a hidden child takes up no space, but the spacing before it does";
}

TEST_F(UIHelpersTest, ScriptsMeasureObjectsAndTheirComponents) {
    Make(R"("rect": {"size": [125, 100]})");
    // Scripts may pass the object itself, its transform or a component.
    for (const char* target : {"go", "go.transform", "go:GetComponent('RectTransform')"}) {
        EXPECT_EQ(Eval(Format("return Util.GetSizeDeltaWidth({0})", target)), "125");
    }
    EXPECT_EQ(Eval("return Util.GetSizeDeltaWidth(nil)"), "0");
}

TEST_F(UIHelpersTest, ReportsMissingGridAndCanvas) {
    Make(R"("RowLayout": {})");
    // The extra parentheses cut the results of `pcall` down to the first, so the error message
    // isn't returned.
    EXPECT_EQ(Eval("return (pcall(Util.ResetGridLayoutSize, go, true, true))"), "false");
    EXPECT_EQ(Eval("return Util.GetCanvasSortOrder(go.transform)"), "0");
    // The error of the grid was caught by `pcall`, so only the one about the canvas is left here.
    EXPECT_EQ(TakeErrors().size(), 1u) << "there is no canvas";
}

TEST_F(UIHelpersTest, TipsAreNextToTheirButton) {
    RectTransform& button = *Make(R"("rect": {"at": [300, 200], "size": [80, 40]})").GetComponent<RectTransform>();
    RectTransform& tip = *Make(R"("rect": {})").GetComponent<RectTransform>();
    // Scripts pass the direction from the button to the tip as numbers. The horizontal distance of a tip is fixed. The
    // vertical one is half the button's height, here multiplied by a scale of 2.
    constexpr int kAbove = 1, kRight = 3, kLeft = 1;
    constexpr float kTipDistance = 103;
    SetTipsPopPosition(button, tip, kAbove, kRight, 2);
    // The height is 200 + 40 / 2 * 2 = 240.
    EXPECT_EQ(tip.AnchoredPosition(), (Vector2{300 + kTipDistance, 200 + 40}));
    // The numbers for directions depend on the function: here 1 means left, while above it meant
    // upwards.
    UIOffsetWidth(tip, button, kLeft);
    EXPECT_EQ(tip.AnchoredPosition(), (Vector2{300 - 80 / 2, 200})) << "should be at the button's left edge";
    EXPECT_EQ(SwitchToRectTransform(button, tip), (Vector2{300, 200}));
}

TEST_F(UIHelpersTest, WindowsKeepHorizontalSafeInsets) {
    RectTransform& window = *Make(R"("rect": {})").GetComponent<RectTransform>();
    // 5 % of the screen's width on the left, and 10 % on the right.
    Screen::SetSize(2400, 1080);
    Screen::SetSafeInsets(120, 50, 240, 50);
    InitObjRectTransform(&window.Object(), false);
    // The left inset gives 120 / 2400 = 0.05, and the right one 1 - 240 / 2400 = 0.9. The insets
    // of 50 at the top and bottom have no effect, so the anchors still span the full height.
    EXPECT_EQ(window.AnchorMin(), (Vector2{0.05f, 0}));
    EXPECT_EQ(window.AnchorMax(), (Vector2{0.9f, 1}));
}

// The strings contain the path of a sprite, a position and, for the first function, a scale.
TEST_F(UIHelpersTest, IconStringsSetPositionAndScale) {
    const SceneObject& object = Make(R"("Image": {})");
    Eval("Util.SetImageWithScaleAndPos(go:GetComponent('Image'), 'Icon|1.5|2|3|4|5|6')");
    EXPECT_TRUE(object.GetComponent<Image>()->OverrideSprite());
    EXPECT_EQ(SizeOf(object), (Vector2{64, 32})) << "should be the size of the sprite";
    // The first three numbers are the position, and the last three are the scale.
    EXPECT_EQ(object.GetTransform().LocalPosition(), (Vector3{1.5f, 2, 3}));
    EXPECT_EQ(object.GetTransform().LocalScale(), (Vector3{4, 5, 6}));
}

// `SetWeaponImage` also takes the image of the weapon's shadow, here none, and whether to resize the images to the
// sprite.
TEST_F(UIHelpersTest, InvalidIconStringsHideWeaponOrAreRejected) {
    const Image& image = *Make(R"("Image": {})").GetComponent<Image>();
    // Two of the three coordinates are given. This is ignored without an error, unlike a
    // coordinate that isn't a number.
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
    // The material must be registered before the lookup. Its path contains the name of the
    // sprite's texture, not that of the sprite.
    AssetPaths::Put("Atlas/atlas_common/atlas_common-0_mat", atlasMaterial);
    EXPECT_EQ(GetMaterialForSpriteRenderer(image.ActiveSprite()), atlasMaterial);
}

TEST_F(UIHelpersTest, EachCharacterBecomesColoredSprite) {
    // The "é" takes two bytes in UTF-8 but has to stay one character. The color is written as
    // hexadecimal digits, so 128 becomes 80.
    EXPECT_EQ(StrToSprite("1é", {255, 128, 0, 255}),
              R"(<sprite name="1" color=#FF8000FF><sprite name="é" color=#FF8000FF>)");
}

/// Reads lists of sprites. `kAtlas` contains one sprite, which is named "n".
class AtlasConfigTest : public GameTest {
protected:
    // The root element is needed because a text may hold several atlases, and XML allows only one
    // element at the top. The asset lives just until the call returns, which is enough because the
    // result holds copies.
    static auto Read(const std::string& atlases) {
        return LoadAtlasConfig(ReadAsset<TextAsset>("<r>" + atlases + "</r>").get());
    }
    // Has all required attributes but none of the optional ones: `rect`, `sprMD5` and `metaMD5`.
    const std::string kAtlas =
        R"(<Atlas name="a"><s name="n" path="p" border="1,2,3,4" pivot="0.5,1" atlas_path="Assets/Res/UI/c.png"/></Atlas>)";
};

TEST_F(AtlasConfigTest, ReadsSprites) {
    const SprInfo sprite = ToSpritConfig(Read(kAtlas)).at("p");
    // This is the form of the path for bundles. Without them, the path would keep its folder and
    // extension.
    EXPECT_EQ(sprite.atlas_path, "UI/c");
    EXPECT_EQ(sprite.pivot, (Vector2{0.5f, 1}));
    EXPECT_FALSE(sprite.sprMD5);
}

TEST_F(AtlasConfigTest, MergesListsOfSameAtlas) {
    // Reading accepts the duplicate path. Only the index by path rejects it.
    EXPECT_EQ(Read(kAtlas + kAtlas).at("a").size(), 2u);
    EXPECT_THROW(ToSpritConfig(Read(kAtlas + kAtlas)), Error) << "two sprites have the same path";
}

TEST_F(AtlasConfigTest, RejectsInvalidData) {
    // Replace a part of the valid text to make it invalid.
    for (const auto& [from, to] :
         {std::pair("1,2,3,4", "1,2"), {"0.5", "x"}, {" path=", " other="}, {"</Atlas>", ""}}) {
        // The four cases are a border with too few numbers, a pivot that isn't a number, a missing
        // required attribute, and an element that is never closed. `replace` changes its string,
        // so each case works on a copy.
        EXPECT_THROW(Read(std::string(kAtlas).replace(kAtlas.find(from), strlen(from), to)), Error) << from;
    }
}

TEST_F(UIHelpersTest, ScriptsMeasureTexts) {
    const Text& plain =
        *Make(R"("rect": {"size": [40, 20]}, "Text": {"text": "i", "fontSize": 20})").GetComponent<Text>();
    // `GetTextWidth` returns two results: the width of the widest line, which has five letters here, and the number of
    // lines that aren't empty. The 0 is only a placeholder for the second result.
    const int width = 5 * plain.GetFont().GetGlyph('W', 20)->advance;
    // The lines are "i", an empty one and five letters, so two of them count. The tags add nothing
    // to the width.
    EXPECT_EQ(Eval("plain = go:GetComponent('Text') return Util.GetTextWidth(plain, 'i\\n\\n<b>WW</b>WWW', 0)"),
              Format("{0} 2", width));
    // For example, a width of 80 gives 119 / 40 = 2 lines, and 81 gives 120 / 40 = 3.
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
    // `D2` pads the number to two digits, so 1 becomes "01".
    Eval("label = go:GetComponent('RichText') Util.SetTMPTextFormat(label, '{0:D2}:{1}:{2}', 1, 2, 3)");
    EXPECT_EQ(label.GetText(), "01:2:3");
    // The placeholders are in reverse order, and texts and numbers are mixed.
    Eval("Util.SetTMPTextFormat(label, '{3}{2}{1}{0}', 'a', 'b', 7, 'c')");
    EXPECT_EQ(label.GetText(), "c7ba");
}

TEST_F(UIHelpersTest, LineBreaksOfInputBecomeSpaces) {
    InputField& field =
        *Make(R"("InputField": {"multiLine": true, "text": "a\r\nb\n\rc\n"})").GetComponent<InputField>();
    // Both "\r\n" and "\n\r" count as one line break, so the text has three breaks and gets three
    // spaces.
    InputFieldFilterReturn(&field);
    EXPECT_EQ(GetAdvancedInputText(field), "a b c ");
    EXPECT_EQ(field.GetText(), "");
}

// The tweens begin after half a second, and take one second.
TEST_F(UIHelpersTest, StoppedTweenDoesNotReportItsEnd) {
    const Image& bar = *Make(R"("Image": {"fillAmount": 0})").GetComponent<Image>();
    Eval("filling = Util.PlayProgressTween(go:GetComponent('Image'), 1, 0.5, 1, Ended)");
    // Two frames only use up the delay of half a second, so the bar is still empty.
    RunFrames(2, 0.25f);
    EXPECT_EQ(bar.FillAmount(), 0);
    RunFrames(2, 0.25f);
    Eval("Util.StopTween(filling)");
    EXPECT_EQ(Eval("return Util.IsTweenPlaying(filling)"), "false");
    // One more second would be enough to fill the bar if the tween were still running. It stays at
    // the half that it had reached when it was stopped.
    RunFrames(4, 0.25f);
    EXPECT_FLOAT_EQ(bar.FillAmount(), 0.5f);
    EXPECT_EQ(Eval("return ends"), "0");
}

TEST_F(UIHelpersTest, TextTweenCountsAndReportsItsEndOnce) {
    const Label& count = *Make(R"("RichText": {"text": "none"})").GetComponent<Label>();
    Eval("counting = Util.PlayTextTweenAndCountermark(go:GetComponent('RichText'), 8, 0.5, 1, true, Ended)");
    // After one second, the delay and half of the tween are over, so the count is at 8 / 2 = 4.
    RunFrames(4, 0.25f);
    EXPECT_EQ(count.GetText(), "+4");
    EXPECT_EQ(Eval("return Util.IsTweenPlaying(counting)"), "true");
    RunFrames(4, 0.25f);
    EXPECT_EQ(count.GetText(), "+8");
    // The tween has already ended, so stopping it must not report the end again.
    Eval("Util.StopTween(counting)");
    EXPECT_EQ(Eval("return ends"), "1");
}

TEST_F(UIHelpersTest, MoveTweenReportsItsEnd) {
    Make(R"("Image": {})");
    // Keep the first transform under another name, because the next `Make` replaces `go`.
    Eval("goal = go.transform");
    Make(R"("Image": {})");
    Eval("Util.PlayMoveTweenAndEnableButton({go.transform, goal}, {goal}, 1, Ended)");
    // This tween has no delay: two frames are half of its one second, and four are all of it.
    RunFrames(2, 0.25f);
    EXPECT_EQ(Eval("return ends"), "0");
    RunFrames(2, 0.25f);
    EXPECT_EQ(Eval("return ends"), "1");
}

TEST_F(UIHelpersTest, MissingTweenIsNotPlaying) {
    // An error in `StopTween` would end the script before its `return`, so this checks both
    // functions.
    EXPECT_EQ(Eval("Util.StopTween(nil) return Util.IsTweenPlaying(nil)"), "false");
}

TEST_F(UIHelpersTest, SoundOfCurrencyTweenStopsWithCountingOrLabel) {
    std::vector<uint32_t> stoppedSounds;
    // The recorder refers to a local variable, so it must not be called after the test has
    // returned.
    Runtime::State<UIServices>().stopSound = [&](uint32_t tag) { stoppedSounds.push_back(tag); };
    const Label& count = *Make(R"("RichText": {"text": "none"})").GetComponent<Label>();
    // The last argument is the tag of the sound, which `stopSound` gets back when the counting
    // ends.
    Eval("label = go:GetComponent('RichText') Util.PlayCurrencyTextTween(label, 15999, 0, 0, 0.5, 7)");
    RunFrames(3, 0.25f);
    // The thousands are cut off, not rounded: 15999 would otherwise be "16K".
    EXPECT_EQ(count.GetText(), "15K");
    EXPECT_EQ(stoppedSounds, std::vector<uint32_t>{7});

    // Destroy the label while two tweens are playing.
    Eval("Util.PlayCurrencyTextTween(label, 1, 0, 0, 5, 8) Util.PlayTextTween(label, 1, 0, 0.5, Ended)");
    RunFrames(1, 0.25f);
    count.Object().DestroyImmediate();
    // By now 1.25 seconds have passed. The text tween of half a second would have ended, but the
    // currency tween of five seconds wouldn't, so sound 8 was stopped because the label is gone.
    RunFrames(4, 0.25f);
    EXPECT_EQ(stoppedSounds, (std::vector<uint32_t>{7, 8}));
    EXPECT_EQ(Eval("return ends"), "0") << "the tween of a destroyed label shouldn't report its end";
}

TEST_F(UIHelpersTest, CurrencyIsAbbreviated) {
    // Four digits are still written in full.
    EXPECT_EQ(Eval("return Util.GetCurrencyTextStr(9999)"), "9999");
    EXPECT_EQ(Eval("return Util.GetCurrencyTextStr(999999999)"), "999M");
    // This is the largest 32-bit signed integer.
    EXPECT_EQ(Eval("return Util.GetCurrencyTextStr(2147483647)"), "2B");
}

}  // namespace Quillory
