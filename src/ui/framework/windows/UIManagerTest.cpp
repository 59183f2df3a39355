#include "ui/framework/windows/UIManager.h"

#include "assets/Assets.h"
#include "assets/bundle/TextAsset.h"
#include "assets/testing/AssetTest.h"
#include "core/CoreServices.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

class UIManagerTest : public AssetTest {
protected:
    void Load(const std::string& table) {
        Runtime::State<CoreServices>().assetBytes = [table](const std::string&) { return std::optional(table); };
        windows.Terminate();
        windows.LoadWindowXML("Profile/Window");
    }

    UIManager& windows = SceneObject::Create("UI").AddComponent<UIManager>();
};

TEST_F(UIManagerTest, AttributesHaveDefaults) {
    Load(
        "<?xml version='1.0'?><data><Window name='Shop' type='Common.LuaWindow' prefab='Prefab/Shop'/>"
        "<Other/></data>");
    const WndProf shop = windows.GetWndProfs().at("Shop");
    EXPECT_EQ(shop.type, "Common.LuaWindow");
    EXPECT_EQ(shop.prefab, "Prefab/Shop");
    EXPECT_TRUE(shop.Async && shop.stack);
    EXPECT_FALSE(shop.preload || shop.blur || shop.ignoreFuncValue || shop.renderOutsideSafeArea);
}

TEST_F(UIManagerTest, ReadsAllAttributes) {
    // Flags ignore spaces and case, and `preload` is set by any value, even by "false".
    Load(
        "<data><Other/><Window name='Tip' type='Common.LuaWindow' prefab='Prefab/Tip' showMode='HideOther' "
        "wndType='Notice' sortingOrder='-5' popSound='pop' Async=' FALSE ' outScreen='left' preload='false' "
        "blur='True' stack='false' funcValue='+5' ignoreFuncValue='true' renderOutsideSafeArea='true'/></data>");
    const WndProf tip = windows.GetWndProfs().at("Tip");
    EXPECT_EQ(tip.showMode, WindowShowMode::HideOther);
    EXPECT_EQ(tip.popSound, "pop");
    EXPECT_EQ(tip.outScreen, "left");
    EXPECT_EQ(tip.funcValue, 5);
    EXPECT_FALSE(tip.Async || tip.stack);
    EXPECT_TRUE(tip.preload && tip.blur && tip.ignoreFuncValue && tip.renderOutsideSafeArea);
}

TEST_F(UIManagerTest, DrawingOrderDependsOnType) {
    Load(
        "<data><Window name='Tip' type='T' prefab='P' wndType='Notice' sortingOrder='-5'/>"
        "<Window name='Number' type='T' prefab='P' wndType='5' showMode='1' sortingOrder='2147483647'/>"
        "<Window name='Guide' type='T' prefab='P' wndType='Tutorial' sortingOrder='10'/></data>");
    EXPECT_EQ(windows.GetWndProfs().at("Number").wndType, WindowType::Notice) << "the type can also be a number";
    EXPECT_EQ(windows.GetWindowOrder("Tip"), 4995) << "should be 5 below the order of notices, which is 5000";
    EXPECT_EQ(windows.GetWindowOrder("Guide"), 10) << "tutorials have no order of their own, and start at 0";
    EXPECT_EQ(windows.GetWindowOrder("Nobody"), 0);
}

TEST_F(UIManagerTest, StopsAtInvalidRow) {
    // Each invalid row, and its error. It comes after the valid window A and before C, which is then ignored.
    const std::pair<const char*, const char*> rows[] = {
        {"<Window type='T' prefab='P'/>", "the window \"\" has no name"},
        {"<Window name='B' type='T'/>", "the window \"B\" has no prefab"},
        {"<Window name='A' type='T' prefab='P'/>", "there are two windows A"},
        {"<Window name='B' type='T' prefab='P' showMode='hideother'/>", "\"hideother\" is no showMode"},
        {"<Window name='B' type='T' prefab='P' wndType='7'/>", "\"7\" is no wndType"},
        {"<Window name='B' type='T' prefab='P' sortingOrder='1.5'/>", "\"1.5\" is no sortingOrder"},
        {"<Window name='B' type='T' prefab='P' stack='1'/>", "\"1\" is no stack"},
        {"<Window name='B'", "isn't valid XML"}};
    for (const auto& [row, error] : rows) {
        Load(std::string("<data><Window name='A' type='T' prefab='P'/>") + row +
             "<Window name='C' type='T' prefab='P'/></data>");
        EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr(error)));
        EXPECT_FALSE(windows.GetWndProfs().contains("C"));
    }
}

TEST_F(UIManagerTest, PreloadsMarkedTemplates) {
    TestContent()
        .Bundle("ui.vessand")
        .Add("Prefab/A", "template", R"({"name": "A"})")
        .Add("Prefab/B", "template", R"({"name": "B"})")
        .Text("Prefab/C", "no template")
        .Write();
    StartAssets();
    Load(
        "<data><Window name='A' type='T' prefab='Prefab/A' preload='true'/>"
        "<Window name='B' type='T' prefab='Prefab/B'/>"
        "<Window name='C' type='T' prefab='Prefab/C' preload='true'/></data>");
    TakeLog();
    windows.PreloadPrefabAsset();
    // The window C is also marked, but its asset isn't a template.
    EXPECT_THAT(TakeLog(), ElementsAre("Preload UI Prefab 1 = 0 ms "));
    RunFrames(3);
    EXPECT_TRUE(Assets::Find("Prefab/A"));
    EXPECT_FALSE(Assets::Find("Prefab/B"));
}

TEST_F(UIManagerTest, WindowKeepsAssetsThatScriptsReleaseTooOften) {
    TestContent()
        .Bundle("ui.vessand")
        .Add("Prefab/A", "template", R"({"name": "A"})")
        .Text("Data/Words", "some")
        .Write();
    StartAssets();
    Load("<data><Window name='A' type='Common.LuaWindow' prefab='Prefab/A'/></data>");
    windows.Init();
    windows.ShowWindow("A", /*auto_animation=*/false);
    // The window has loaded the asset once, but a script releases it three times.
    ASSERT_TRUE(windows.LoadAssets("A", "Data/Words"));
    for (int i = 0; i < 3; ++i) Assets::Release("Data/Words");
    RunFrames(3);
    ASSERT_FALSE(Assets::Find("Data/Words")) << "should be unloaded for everybody else";
    EXPECT_EQ(windows.LoadAssets("A", "Data/Words")->As<TextAsset>()->Bytes(), "some");
}

}  // namespace Quillory
