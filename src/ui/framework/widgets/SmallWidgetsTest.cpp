/*
 * Tests small UI components in windows that are built from JSON templates. The tests act through
 * simulated taps and typing, through script code run by `Eval`, or by calling components directly,
 * and then read back object states, materials, texts or vertices. Paths in C++ start with the
 * window, as in "W/S/L", while references inside a template leave it out, as in "S/L". Assets have
 * to be registered before the window that names them is opened.
 */
#include "engine/input/Keyboard.h"
#include "engine/render/MeshRenderer.h"
#include "engine/text/RichText.h"
#include "engine/text/Text.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Slider.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/listeners/EventTriggerListener.h"
#include "ui/framework/testing/WindowTest.h"
#include "ui/framework/widgets/UISwitch.h"

namespace Quillory {

class SmallWidgetsTest : public WindowTest {
protected:
    // Registered here so that each test's templates can name it. The width matters: the expected
    // edges of -1 and 1 for `FreshPosition` follow from these 200 pixels.
    SmallWidgetsTest() { AssetPaths::Put("Plain", std::make_shared<Sprite>(std::make_shared<Texture>(200, 100))); }
    bool IsActive(std::string_view path) const { return ObjectAt(path).ActiveSelf(); }

    /// Opens a window with a switch that is still inactive. Its left side is selected. The sounds and selections that
    /// follow are added to `heard`.
    UISwitch& OpenInactiveSwitch() {
        // The sides lie at x = -200 and x = 200, so that a tap in the middle of one can't hit the
        // other. "On" is the content of the left side, so its active state tells which side is
        // selected.
        Open(
            R"({"name": "S", "UISwitch": {"m_LeftSelectTarget": "S/L", "m_RightSelectTarget": "S/R", "m_LeftActContent": "S/On",
            "m_DisableContent": "S/Veil"}, "children": [{"name": "L", "rect": {"at": [-200, 0]}, "Image": {}},
            {"name": "R", "rect": {"at": [200, 0]}, "Image": {}}, {"name": "On"}, {"name": "Veil"}]})");
        // Both recorders are attached after the window has opened, so `heard` contains nothing
        // from the opening itself.
        Runtime::State<UIServices>().playSound = [&](int32_t id) { heard.push_back("sound " + std::to_string(id)); };
        UISwitch& toggle = At<UISwitch>("W/S");
        toggle.m_SelectChangeCallback.AddListener({this, [&](bool left) { heard.push_back(left ? "left" : "right"); }});
        return toggle;
    }
    // Taps through the simulated input, so whatever keeps a real tap from reaching the side also
    // takes effect here.
    void TapSide(const std::string& side) { ui.TapAt(UIDriver::MiddleOf(ObjectAt("W/S/" + side))); }

    // Sounds and selections share one list, so that tests can also check their order.
    std::vector<std::string> heard;
};

TEST_F(SmallWidgetsTest, InactiveSwitchIgnoresTaps) {
    UISwitch& toggle = OpenInactiveSwitch();
    TapSide("R");
    // Activating the switch after the tap shows that the tap isn't kept and applied later, and
    // that activation alone reports no selection.
    toggle.SetActive(true);
    EXPECT_TRUE(heard.empty());
    EXPECT_TRUE(IsActive("W/S/On")) << "the left side should still be selected";
    EXPECT_FALSE(IsActive("W/S/Veil"));
}

TEST_F(SmallWidgetsTest, SwitchReportsEachNewSelectionWithSound) {
    OpenInactiveSwitch().SetActive(true);
    TapSide("L");
    EXPECT_TRUE(heard.empty()) << "this side was already selected";
    TapSide("R");
    EXPECT_FALSE(IsActive("W/S/On"));
    // This selection comes from the listener instead of a tap. The template declares no listener
    // on "L", so one must have been added by now.
    At<EventTriggerListener>("W/S/L").onClick.Invoke(ObjectAt("W/S/L"));
    // Each change gives a sound first and then the callback. The first tap on "L" left no entry,
    // so two changes make four.
    EXPECT_EQ(heard, (std::vector<std::string>{"sound 12", "right", "sound 12", "left"}));
}

TEST_F(SmallWidgetsTest, HidingWindowDeselectsItsInputField) {
    Open(R"({"name": "F", "Image": {}, "InputField": {}})");
    // Typing has to succeed first. If the field never had the focus, the final check would pass
    // without testing anything.
    ASSERT_TRUE(ui.Type("W/F", "a"));
    windows->HideWindow("W", kNotAnimated);
    EXPECT_FALSE(Keyboard::TextReceiver());
}

TEST_F(SmallWidgetsTest, ScriptsControlProgress) {
    // One number is a `Text` and the other a proxy, so both branches of the lookup in `Progress`
    // are used. `ImgBgIcon` is left out on purpose for the last check.
    Open(R"({"name": "P", "Progress": {"SliderFg": "P/Bar", "SliderFgRectTF": "P/Bar", "BattleChest_HaveBox": "P/Box"},
        "children": [{"name": "Bar", "rect": {"size": [10, 20]}, "Image": {}}, {"name": "Box"},
                     {"name": "CurrentNum", "Text": {}}, {"name": "TotalNum", "TMPTextProxy": {}}]})");
    Eval("progress = Get('P', 'Progress')");
    Eval("progress:SetCurrentValue(3, '/8')");
    EXPECT_EQ(Eval("return progress.CurrentNum.text .. progress.TotalNum.text"), "3/8");
    Eval("progress:SetSliderFgFillAmount(0.25)");
    EXPECT_EQ(Eval("return progress.SliderFg.fillAmount"), "0.25");
    Eval("progress:SetSliderFgWidth(70)");
    // Only the width changes, from 10 to 70. The height of 20 comes from the template.
    EXPECT_EQ(At<RectTransform>("W/P/Bar").Size(), Vector2(70, 20));
    Eval("progress:IsShowHaveBoxImage(false)");
    EXPECT_FALSE(IsActive("W/P/Box"));
    Eval("progress:IsShowNum(false)");
    EXPECT_FALSE(IsActive("W/P/CurrentNum") || IsActive("W/P/TotalNum"));
    EXPECT_EQ(Eval("progress:SetIconBg('Plain')"), "") << "should do nothing, because this widget has no icon";
}

TEST_F(SmallWidgetsTest, FunctionsForTextsAcceptProxies) {
    Open(R"({"name": "T", "TMPTextProxy": {}})");
    Eval(R"(proxy = Get('T*', 'TMPTextProxy') Util.SetTMPTextFormat(proxy, '{0}:{1}:{2}', 1, 2, 3)
        Util.FastSetTextSize(proxy, 40) Util.FastSetTextColor(proxy, 1, 0, 0))");
    // The template only declares the proxy, but the results are read from the `RichText` on the
    // same object, which is where the functions must have written them.
    const RichText& label = At<RichText>("W/T");
    EXPECT_EQ(label.GetText(), "1:2:3");
    EXPECT_EQ(label.FontSize(), 40);
    EXPECT_EQ(label.GetColor(), Color(1, 0, 0, 1));
    // Only a lower bound is checked, because the exact width depends on the font.
    EXPECT_EQ(Eval("return Util.GetTextWidth(proxy, 'ab') > 20"), "true");
    EXPECT_EQ(Eval("return Util.GetTMPPreSize(proxy, 'ab').x > 20"), "true");

    Eval("Util.PlayTextTween(proxy, 9, 0, 0.2, function() Note('done') end)");
    // At 30 frames per second, ten frames last a third of a second. That is enough for the tween
    // to reach 9 and call its function once.
    RunFrames(10);
    EXPECT_EQ(label.GetText(), "9");
    EXPECT_THAT(TakeNotes(), ::testing::ElementsAre("done"));
}

TEST_F(SmallWidgetsTest, SlidersAndChannelsActivateObjects) {
    // `UI_Slider` depends on the event connection in this template, whereas `AutoSetSliderValueTo`
    // adds its own listener. The latter also runs once in `Start`, so its icons are already right
    // before the first change.
    Open(R"({"name": "S", "rect": {}, "Slider": {"onValueChanged": {"object": "S", "method": "OnValueChange"}},
        "UI_Slider": {"Full": "S/Full", "NotFull": "S/Part"},
        "AutoSetSliderValueTo": {"m_ZeroIcon": "S/Mute", "m_NormalIcon": "S/Loud"},
        "children": [{"name": "Full", "rect": {}}, {"name": "Part", "rect": {}}, {"name": "Mute"}, {"name": "Loud"}]},
        {"name": "Guest", "ActiveInChannel": {"activeSelf": true}}, {"name": "Others", "ActiveInChannel": {}})");
    // One component of the slider distinguishes the values below 1 from 1, the other one 0 from the values above it.
    EXPECT_TRUE(IsActive("W/S/Mute") && !IsActive("W/S/Loud"));
    At<Slider>("W/S").SetValue(1);
    EXPECT_TRUE(IsActive("W/S/Full") && !IsActive("W/S/Part"));
    EXPECT_TRUE(!IsActive("W/S/Mute") && IsActive("W/S/Loud"));
    // Going back below 1 must undo the switch to "Full".
    At<Slider>("W/S").SetValue(0.5f);
    EXPECT_TRUE(!IsActive("W/S/Full") && IsActive("W/S/Part"));

    // `ActiveInChannel` only shows objects whose field `activeSelf` is true.
    EXPECT_TRUE(IsActive("W/Guest") && !IsActive("W/Others"));
}

TEST_F(SmallWidgetsTest, ImageComponentsUpdateMaterials) {
    // The test keeps this pointer to read what components write into the material that the
    // template refers to by name.
    const auto shared = std::make_shared<Material>();
    AssetPaths::Put("Shared", shared);
    Open(R"({"name": "U", "Image": {"sprite": "Plain"}, "UGUI_ImageUVAnimator": {
            "AnimYCfg": {"Interval": 1, "AnimationRate": 1, "OffsetMin": -0.5, "OffsetMax": 0.5}}},
        {"name": "M", "Image": {"material": "Shared"}, "UI_MaskScreenPos": {"scale": 0, "offset": [20, 20]}})");
    // The texture offset starts at 0, and increases by 1 per second. At 0.5, it returns to -0.5 and pauses for a
    // second. `_EnableMask` tells the shader whether the texture is moving.
    const Material& swept = At<Image>("W/U").GetMaterial();
    // The tolerance of 0.04 is slightly more than the 1/30 that the offset moves per frame, so one
    // frame more or less doesn't matter.
    RunFrames(8);
    EXPECT_NEAR(swept.GetFloat("_OffsetY"), 9.0f / 30, 0.04f);
    EXPECT_EQ(swept.GetFloat("_EnableMask"), 1);
    // After 28 frames in total, the offset has passed 0.5, which takes about 15 frames, and the
    // pause of 30 frames is still running.
    RunFrames(20);
    EXPECT_EQ(swept.GetFloat("_OffsetY"), -0.5f);
    EXPECT_EQ(swept.GetFloat("_EnableMask"), 0);

    // This component writes to the shared material. Its scale can't be 0.
    EXPECT_EQ(shared->GetVector("_Tex"), (Vector4{1, -1, 0, 0}))
        << "should be the offset, divided by 20, with y downwards";
    // The template asks for 0, and the material receives this small value instead.
    EXPECT_EQ(shared->GetFloat("_Scale"), 0.0001f);
}

// The methods are reached through strings, by an event in the template or by `SendMessage`.
// Renaming one therefore breaks its callers at run time, not when compiling.
TEST_F(SmallWidgetsTest, TemplatesCallMethodsByName) {
    const auto shared = std::make_shared<Material>();
    AssetPaths::Put("Shared", shared);
    Open(R"({"name": "F", "Image": {}, "TmpInputIconShow": {"targetInput": "F", "tipsIcon": "Icon"},
         "InputField": {"onValueChanged": {"object": "F", "method": "CheckInputTipIconShow"}}}, {"name": "Icon"},
        {"name": "Tips", "UpgradeTips": {}},
        {"name": "Bar", "Image": {"sprite": "Plain", "material": "Shared", "raycastTarget": false}, "ImageProgressBar": {}})");
    ASSERT_TRUE(ui.Type("W/F", "a"));
    EXPECT_FALSE(IsActive("W/Icon")) << "the icon is only shown while the field is empty";
    ObjectAt("W/Tips").SendMessage("PlayAnimation", {});
    EXPECT_FALSE(IsActive("W/Tips")) << "despite its name, `PlayAnimation` hides the object";

    // This method passes the edges of the sprite to the material. It is 200 pixels wide, which is 2 metres.
    ObjectAt("W/Bar").SendMessage("FreshPosition", {});
    EXPECT_EQ(shared->GetFloat("_minX"), -1);
    EXPECT_EQ(shared->GetFloat("_maxX"), 1);
}

TEST_F(SmallWidgetsTest, ArtNumTextAddsLineSpacingBetweenCharacters) {
    Open(R"({"name": "A", "ArtNumText": {"text": "12", "lineSpacing": 5.5}},
        {"name": "T", "Text": {"text": "12", "lineSpacing": 5.5}})");
    // Vertex 4 is the first one of the second letter, because each letter has four.
    const auto x = [&](const char* path) { return At<Text>(path).GetMesh().vertices.at(4).position.x; };
    // The spacing of 5.5 is cut to 5, and the second letter is moved by two spacings, so the
    // difference is 10. The first letter moves too, by 5.
    EXPECT_FLOAT_EQ(x("W/A"), x("W/T") + 10);
}

TEST_F(SmallWidgetsTest, RenderersGetSortingLayersAndOrders) {
    Open(
        R"({"name": "L", "CustomRenderLayer": {"canvas": ".", "offset": 2}, "children": [{"name": "M", "MeshRenderer": {}}]},
        {"name": "B", "MeshRenderer": {}, "InitSortingLayer": {}}, {"name": "P", "MeshRenderer": {}, "ParticleSortingOrder": {}})");
    RunFrames(2);
    // The order is relative to the canvas: with a canvas at 5, the renderer would get 7. The
    // component sits on the parent "L", so this also shows that it reaches renderers in children.
    EXPECT_EQ(At<MeshRenderer>("W/L/M").sortingOrder, At<Canvas>("W").SortingOrder() + 2);
    EXPECT_EQ(At<MeshRenderer>("W/B").sortingLayer, "BackGround") << "should always be this layer";
    EXPECT_EQ(At<MeshRenderer>("W/P").sortingOrder, 10) << "should be the default order of the component";
}

}  // namespace Quillory
