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
    SmallWidgetsTest() { AssetPaths::Put("Plain", std::make_shared<Sprite>(std::make_shared<Texture>(200, 100))); }
    bool Shown(std::string_view path) const { return ObjectAt(path).ActiveSelf(); }
};

TEST_F(SmallWidgetsTest, OnlyActiveSwitchReactsToClicks) {
    Open(
        R"({"name": "S", "UISwitch": {"m_LeftSelectTarget": "S/L", "m_RightSelectTarget": "S/R", "m_LeftActContent": "S/On",
        "m_DisableContent": "S/Veil"}, "children": [{"name": "L", "rect": {"at": [-200, 0]}, "Image": {}},
        {"name": "R", "rect": {"at": [200, 0]}, "Image": {}}, {"name": "On"}, {"name": "Veil"}]})");
    std::vector<std::string> heard;
    Runtime::State<UIServices>().playSound = [&](int32_t id) { heard.push_back("sound " + std::to_string(id)); };
    UISwitch& toggle = At<UISwitch>("W/S");
    toggle.m_SelectChangeCallback.AddListener({this, [&](bool left) { heard.push_back(left ? "left" : "right"); }});
    const auto tap = [&](const char* side) { ui.TapAt(UIDriver::MiddleOf(ObjectAt(std::string("W/S/") + side))); };
    tap("R");
    toggle.SetActive(true);
    EXPECT_TRUE(heard.empty() && Shown("W/S/On") && !Shown("W/S/Veil"));
    tap("L");
    tap("R");
    EXPECT_FALSE(Shown("W/S/On"));
    At<EventTriggerListener>("W/S/L").onClick.Invoke(ObjectAt("W/S/L"));
    // The first tap on the left side changed nothing, because that side was already selected.
    EXPECT_EQ(heard, (std::vector<std::string>{"sound 12", "right", "sound 12", "left"}));
}

TEST_F(SmallWidgetsTest, HidingWindowDeselectsItsInputField) {
    Open(R"({"name": "F", "Image": {}, "InputField": {}})");
    ASSERT_TRUE(ui.Type("W/F", "a"));
    windows->HideWindow("W", false);
    EXPECT_FALSE(Keyboard::TextReceiver());
}

TEST_F(SmallWidgetsTest, ScriptsControlProgressAndItsProxies) {
    Open(R"({"name": "P", "Progress": {"SliderFg": "P/Fg", "SliderFgRectTF": "P/Fg", "BattleChest_HaveBox": "P/Box"},
        "children": [{"name": "Fg", "rect": {"size": [10, 20]}, "Image": {}}, {"name": "Box"},
                     {"name": "CurrentNum", "Text": {}}, {"name": "TotalNum", "TMPTextProxy": {}}]})");
    EXPECT_EQ(Eval(R"(p = Get('P', 'Progress') p:SetCurrentValue(3, '/8') p:SetSliderFgFillAmount(0.25)
        p:SetSliderFgWidth(70) p:IsShowHaveBoxImage(false) p:SetIconBg('Plain')
        return p.CurrentNum.text .. p.TotalNum.text, p.SliderFg.fillAmount)"),
              "3/8 0.25");
    EXPECT_EQ(At<RectTransform>("W/P/Fg").Size(), Vector2(70, 20));

    Eval(R"(proxy = Get('P/TotalNum*', 'TMPTextProxy') Util.SetTMPTextFormat(proxy, '{0}:{1}:{2}', 1, 2, 3)
        Util.FastSetTextSize(proxy, 40) Util.FastSetTextColor(proxy, 1, 0, 0))");
    const RichText& label = At<RichText>("W/P/TotalNum");
    EXPECT_TRUE(label.GetText() == "1:2:3" && label.FontSize() == 40 && label.GetColor() == Color(1, 0, 0, 1));
    EXPECT_EQ(Eval("return Util.GetTextWidth(proxy, 'ab') > 20, Util.GetTMPPreSize(proxy, 'ab').x > 20"), "true true");
    Eval("Util.PlayTextTween(proxy, 9, 0, 0.2, function() Note('done') end)");
    RunFrames(10);
    EXPECT_EQ(label.GetText() + Notes(), "9done");
    Eval("p:IsShowNum(false)");
    EXPECT_FALSE(Shown("W/P/CurrentNum") || Shown("W/P/TotalNum") || Shown("W/P/Box"));
}

TEST_F(SmallWidgetsTest, SlidersAndChannelsActivateObjects) {
    Open(R"({"name": "S", "rect": {}, "Slider": {"onValueChanged": {"object": "S", "method": "OnValueChange"}},
        "UI_Slider": {"Full": "S/Full", "NotFull": "S/Part"},
        "AutoSetSliderValueTo": {"m_ZeroIcon": "S/Mute", "m_NormalIcon": "S/Loud"},
        "children": [{"name": "Full", "rect": {}}, {"name": "Part", "rect": {}}, {"name": "Mute"}, {"name": "Loud"}]},
        {"name": "Guest", "ActiveInChannel": {"activeSelf": true}}, {"name": "Others", "ActiveInChannel": {}})");
    EXPECT_TRUE(Shown("W/S/Mute") && !Shown("W/S/Loud"));
    At<Slider>("W/S").SetValue(1);
    EXPECT_TRUE(Shown("W/S/Full") && !Shown("W/S/Part") && !Shown("W/S/Mute") && Shown("W/S/Loud"));
    At<Slider>("W/S").SetValue(0.5f);
    EXPECT_TRUE(!Shown("W/S/Full") && Shown("W/S/Part"));
    EXPECT_TRUE(Shown("W/Guest") && !Shown("W/Others"));
}

TEST_F(SmallWidgetsTest, ImageComponentsUpdateMaterials) {
    const auto shared = std::make_shared<Material>();
    AssetPaths::Put("Shared", shared);
    Open(R"({"name": "U", "Image": {"sprite": "Plain"}, "UGUI_ImageUVAnimator": {
            "AnimYCfg": {"Interval": 1, "AnimationRate": 1, "OffsetMin": -0.5, "OffsetMax": 0.5}}},
        {"name": "M", "Image": {"material": "Shared"}, "UI_MaskScreenPos": {"scale": 0, "offset": [20, 20]}})");
    const Material& swept = At<Image>("W/U").GetMaterial();
    RunFrames(8);
    EXPECT_NEAR(swept.GetFloat("_OffsetY"), 0.3f, 0.04f);
    EXPECT_EQ(swept.GetFloat("_EnableMask"), 1);
    RunFrames(20);
    EXPECT_TRUE(swept.GetFloat("_OffsetY") == -0.5f && swept.GetFloat("_EnableMask") == 0);
    EXPECT_TRUE(shared->GetVector("_Tex") == (Vector4{1, -1, 0, 0}) && shared->GetFloat("_Scale") == 0.0001f);
}

TEST_F(SmallWidgetsTest, TemplatesCallMethodsByName) {
    const auto shared = std::make_shared<Material>();
    AssetPaths::Put("Shared", shared);
    Open(R"({"name": "F", "Image": {}, "TmpInputIconShow": {"targetInput": "F", "tipsIcon": "Icon"},
         "InputField": {"onValueChanged": {"object": "F", "method": "CheckInputTipIconShow"}}}, {"name": "Icon"},
        {"name": "Tips", "UpgradeTips": {}},
        {"name": "Bar", "Image": {"sprite": "Plain", "material": "Shared", "raycastTarget": false}, "ImageProgressBar": {}})");
    ASSERT_TRUE(ui.Type("W/F", "a"));
    ObjectAt("W/Tips").SendMessage("PlayAnimation", {});
    ObjectAt("W/Bar").SendMessage("FreshPosition", {});
    EXPECT_FALSE(Shown("W/Icon") || Shown("W/Tips"));
    EXPECT_TRUE(shared->GetFloat("_minX") == -1 && shared->GetFloat("_maxX") == 1);
}

TEST_F(SmallWidgetsTest, ArtNumTextAddsLineSpacingBetweenCharacters) {
    Open(R"({"name": "A", "ArtNumText": {"text": "12", "lineSpacing": 5.5}},
        {"name": "T", "Text": {"text": "12", "lineSpacing": 5.5}})");
    const auto x = [&](const char* path) { return At<Text>(path).GetMesh().vertices.at(4).position.x; };
    EXPECT_FLOAT_EQ(x("W/A"), x("W/T") + 10);
}

TEST_F(SmallWidgetsTest, RenderersGetSortingLayersAndOrders) {
    Open(
        R"({"name": "L", "CustomRenderLayer": {"canvas": ".", "offset": 2}, "children": [{"name": "M", "MeshRenderer": {}}]},
        {"name": "B", "MeshRenderer": {}, "InitSortingLayer": {}}, {"name": "P", "MeshRenderer": {}, "ParticleSortingOrder": {}})");
    RunFrames(2);
    EXPECT_EQ(At<MeshRenderer>("W/L/M").sortingOrder, At<Canvas>("W").SortingOrder() + 2);
    EXPECT_EQ(At<MeshRenderer>("W/B").sortingLayer, "BackGround");
    EXPECT_EQ(At<MeshRenderer>("W/P").sortingOrder, 10);
}

}  // namespace Quillory
