#include "assets/AssetsManager.h"
#include "core/events/RaiseEvent.h"
#include "core/util/FileFunctions.h"
#include "engine/application/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/ui/graphics/VideoPlayer.h"
#include "engine/ui/widgets/Button.h"
#include "engine/ui/widgets/InputField.h"
#include "ui/framework/localization/LocalizationManager.h"
#include "ui/framework/testing/WindowTest.h"
#include "ui/framework/texts/TMPTextPool.h"
#include "ui/framework/visibility/Visibility.h"
#include "ui/framework/windows/WindowHelpers.h"
#include "ui/framework/windows/WndStage.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

namespace {

struct Diary {
    std::string lines;
    Delegate<void(Window&, const std::string&)> onStep;
    ScriptValues args;
};

class DiaryWindow final : public Window {
    void Note(const std::string& step) {
        auto& diary = Runtime::State<Diary>();
        diary.lines += GetName() + "." + step + " ";
        if (diary.onStep) diary.onStep(*this, step);
    }
    void OnCreateView(const ScriptValues&) override {
        mEvents.Listen(Quillory_ECS_UI_ClosePhraseMenu, {this, [this](const Event&) { Note("event"); }});
        Note("create");
    }
    void OnShow(const ScriptValues& args) override {
        Runtime::State<Diary>().args = args;
        Note("show");
    }
    void OnRefresh(const ScriptValues& args) override {
        Runtime::State<Diary>().args = args;
        Note("refresh");
    }
    void OnHide() override { Note("hide"); }
    void OnCloseView() override { Note("close"); }
    void Update(float) override { Note("update"); }
    Routine OnHideAnimation() override { co_await Seconds{0.2f}; }
};

REGISTER_WINDOW(DiaryWindow)

const std::string kOneButton = R"("children": [{"name": "Ok", "Image": {}, "Button": {}}])";

}  // namespace

class WindowFlowTest : public WindowTest {
protected:
    std::string Steps() { return std::exchange(diary.lines, {}); }
    std::string Shown() {
        std::string names;
        for (const auto& [name, prof] : windows->GetWndProfs()) {
            const Window* window = windows->GetWindow(name);
            if (window && window->IsShowed()) names += name;
        }
        return names;
    }
    bool InputIsFree() { return bool(ui.Tap("Free/Ok")); }
    void ShowFreeButton() {
        Define("Free", "DiaryWindow", "stack='false' wndType='Fixed'", kOneButton);
        windows->ShowWindow("Free", false);
        RunFrames(1);
        Steps();
    }

    Diary& diary = Runtime::State<Diary>();
};

TEST_F(WindowFlowTest, StackHidesAndRestoresWindowsByType) {
    Define("A", "DiaryWindow", "showMode='HideOther'");
    Define("B", "Common.LuaWindow", "showMode='HideOther'");
    Define("C", "DiaryWindow", "showMode='HideOther' wndType='Fixed'");
    Define("D", "DiaryWindow");
    const struct {
        bool show;
        const char *name, *shown;
    } steps[] = {{true, "A", "A"},  {true, "B", "B"},  {false, "B", "A"},  {true, "C", "AC"},
                 {true, "A", "A"},  {true, "D", "AD"}, {true, "B", "B"},   {false, "B", "AD"},
                 {false, "A", "D"}, {true, "B", "B"},  {false, "B", "AD"}, {true, "Nobody", "AD"}};
    for (const auto& step : steps) {
        step.show ? windows->ShowWindow(step.name, false) : windows->HideWindow(step.name, false);
        EXPECT_EQ(Shown(), step.shown) << "step " << &step - steps;
    }
}

TEST_F(WindowFlowTest, RunsStepsInOrderAndPassesModels) {
    Define("A", "DiaryWindow");
    windows->PreCreateWindow("A");
    const SceneObject* root = &ObjectAt("A");
    EXPECT_EQ(Steps(), "");
    windows->CreateWindow("A");
    EXPECT_EQ(Steps(), "A.create A.hide ");
    const Ref<Window> window = windows->GetWindow("A");
    EXPECT_EQ(window->gameObject(), root);

    const auto model = std::make_shared<Diary>();
    windows->ShowWindow("A", true, {model, 7});
    EXPECT_EQ(Argument<std::shared_ptr<Diary>>(diary.args, 0), model);
    EXPECT_EQ(Argument<int>(diary.args, 1), 7);
    EXPECT_EQ(Argument<int>(diary.args, 2), 0);
    windows->ShowWindow("A", true);
    window->ScheduleUpdate();
    window->ScheduleUpdate();
    RunFrames(1);
    RaiseEvent(Quillory_ECS_UI_ClosePhraseMenu);
    EXPECT_EQ(Steps(), "A.show A.update A.update A.event ");

    windows->DestroyWindow("A", false);
    window->Destroy(false);
    RaiseEvent(Quillory_ECS_UI_ClosePhraseMenu);
    RunFrames(1);
    EXPECT_EQ(Steps(), "A.hide A.close ");
    EXPECT_FALSE(window);
}

TEST_F(WindowFlowTest, TipAboutShortenedTextReplacesOpenTip) {
    LocalizationManager texts;
    Manager::RegisterManager(texts, "global");
    Define("TipsWindow", "DiaryWindow", "wndType='Hint'");
    Open(R"({"name": "Field", "Image": {}, "InputField": {}, "InputFieldLengthLimit": {"CharacterLimit": 3}})");
    // The third argument of this window is the text that it shows.
    constexpr int kTextIndex = 2;
    windows->ShowWindow("TipsWindow", true, {true, true, "another", 2});
    for (const auto& [typed, tip] : {std::pair("abc", "another"), {"abcd", "InputTextTooLong"}}) {
        At<InputField>("W/Field").onEndEdit.Invoke(typed);
        RunFrames(2);
        EXPECT_EQ(Shown(), "TipsWindowW");
        EXPECT_EQ(Argument<std::string>(diary.args, kTextIndex), tip);
    }
}

TEST_F(WindowFlowTest, ReportsEachStepToScripts) {
    Define("L", "Common.LuaWindow", "outScreen='left'");
    Eval(R"(
        function WindowOnAction(action, name, window, first, ...)
            kept = window
            Note(action, name, first == window.gameObject and "root" or first, ...)
            return nil, nil
        end)");
    SetGlobal("windows", windows);
    Eval("windows:ShowWindow('L', true, 1, nil, 'c') windows:RefreshWindow('L') windows:HideWindow('L', false)");
    Eval("windows:RefreshWindow('L') windows:DestroyWindow('L', false)");
    EXPECT_EQ(Notes(),
              "OnCreateView,L,root,1,nil,c;HideModel,L,left;ShowAnimation,L,nil;OnShow,L,1,nil,c;"
              "OnRefresh,L,nil;OnHide,L,nil;OnCloseView,L,nil");
    RunFrames(1);
    EXPECT_EQ(Eval("return IsNull(kept)"), "true");
}

TEST_F(WindowFlowTest, BlocksInputOnlyDuringItsAnimation) {
    ShowFreeButton();
    Define("L", "Common.LuaWindow", "Async='false'");
    Eval("function WindowOnAction(action) if action:find('Animation') then return Answer() end end");
    Eval("function Answer() return function() Note('begun') end, function() return over end end");
    windows->ShowWindow("L", true);
    EXPECT_EQ(Notes(), "begun");
    EXPECT_FALSE(InputIsFree());
    Eval("over = true");
    RunFrames(1);
    EXPECT_TRUE(InputIsFree());

    Eval("over = false");
    windows->HideWindow("L", true);
    EXPECT_FALSE(InputIsFree());
    windows->DestroyWindow("L", false);
    EXPECT_TRUE(InputIsFree());

    for (const char* answer : {"error('bad')", "return", "return 1, 2", "return error, nil", "return nil, error"}) {
        Eval(Format("function Answer() {0} end", answer));
        for (const bool shows : {true, false}) {
            shows ? windows->ShowWindow("L", true) : windows->HideWindow("L", true);
            RunFrames(2);
            EXPECT_TRUE(InputIsFree()) << answer;
            EXPECT_EQ(windows->GetWindow("L")->IsShowed(), shows) << answer;
            EXPECT_EQ(TakeErrors().size(), 1u) << answer;
        }
    }
}

TEST_F(WindowFlowTest, ShowCancelsAnimatedDestruction) {
    ShowFreeButton();
    Define("A", "DiaryWindow", "Async='false'");
    windows->ShowWindow("A", false);
    windows->DestroyWindow("A", true);
    RunFrames(1);
    windows->GetWindow("A")->ShowForce();
    RunFrames(20);
    EXPECT_EQ(Steps(), "A.create A.show A.hide A.show ");
    EXPECT_TRUE(InputIsFree());
    windows->DestroyWindow("A", true);
    RunFrames(2);
    EXPECT_EQ(Steps(), "A.hide ");
    RunFrames(10);
    EXPECT_EQ(Steps(), "A.close ");
}

TEST_F(WindowFlowTest, WindowsMayCloseDuringAnyStep) {
    Define("A", "DiaryWindow", "Async='false' showMode='HideOther'");
    Define("B", "DiaryWindow");
    ShowFreeButton();
    for (const std::string when : {"create", "show", "update", "hide", "close"}) {
        windows->ShowWindow("B", false);
        diary.onStep = [&](Window& window, const std::string& step) {
            if (window.GetName() == "A" && step == "show") window.ScheduleUpdate();
            if (window.GetName() == "A" && step == when) windows->DestroyWindows(WindowType::Normal);
        };
        windows->ShowWindow("A", true);
        RunFrames(3);
        windows->DestroyWindow("A", true);
        RunFrames(10);
        const std::string steps = Steps();
        for (const char* end : {"A.close", "B.close"}) {
            const bool isClosed = steps.find(end) != steps.npos;
            const bool isClosedAgain = steps.find(end) != steps.rfind(end);
            EXPECT_TRUE(isClosed && !isClosedAgain) << when << ": " << steps;
        }
        EXPECT_EQ(Shown(), "Free") << when;
        EXPECT_TRUE(InputIsFree()) << when;
    }
}

TEST_F(WindowFlowTest, ReportsMissingPartsAndContinues) {
    files["Table"] = "<data><Window name='Lost' type='DiaryWindow' prefab='Nowhere'/></data>";
    windows->LoadWindowXML("Table");
    EXPECT_THROW(windows->ShowWindow("Lost", true), Error);
    windows->ShowWindow("Lost", true);
    EXPECT_TRUE(windows->ContainWindow("Lost"));
    windows->DestroyWindow("Lost", true);
    EXPECT_FALSE(windows->ContainWindow("Lost"));
    EXPECT_EQ(Steps(), "");

    Define("A", "DiaryWindow");
    diary.onStep = [](Window& window, const std::string& step) {
        if (step == "create") window.Child<Button>("Buy");
    };
    windows->ShowWindow("A", false);
    EXPECT_THAT(TakeErrors(), ElementsAre(::testing::AllOf(HasSubstr("A.OnCreateView"), HasSubstr("Buy"))));
    EXPECT_EQ(Shown(), "A");
}

TEST_F(WindowFlowTest, KeepsPositionAfterMovesAndSafeAreaChanges) {
    Define("IngamePVEWindow", "DiaryWindow", "",
           R"("children": [{"name": "Ok", "rect": {"anchor": "left"}, "Image": {}}])");
    Define("Wide", "DiaryWindow", "renderOutsideSafeArea='true'",
           R"("children": [{"name": "Ok", "rect": {"anchor": "left"}}])");
    // The buttons are 100 wide, and at the left edge of their windows.
    constexpr float kHalfWidth = 50;
    windows->PreCreateWindow("IngamePVEWindow");
    windows->ShowWindow("Wide", false);
    Screen::SetSafeInsets(100, 0, 0, 0);
    RunFrames(1);
    windows->CreateWindow("IngamePVEWindow");
    EXPECT_FALSE(ui.Tap("IngamePVEWindow/Ok"));
    windows->ShowWindow("IngamePVEWindow", false);
    EXPECT_NEAR(UIDriver::MiddleOf(ObjectAt("IngamePVEWindow/Ok")).x, 100 + kHalfWidth, 0.01f);
    Screen::SetSafeInsets(60, 0, 60, 0);
    RunFrames(1);
    EXPECT_NEAR(UIDriver::MiddleOf(ObjectAt("IngamePVEWindow/Ok")).x, 60 + kHalfWidth, 0.01f);
    EXPECT_NEAR(UIDriver::MiddleOf(ObjectAt("Wide/Ok")).x, kHalfWidth, 0.01f) << "should ignore the safe area";

    windows->HideWindow("IngamePVEWindow", false);
    MoveIngameWindowsOutScreen({-5000, -5000, 0});
    MoveIngameWindowsOutScreen({});
    windows->ShowWindow("IngamePVEWindow", false);
    EXPECT_NEAR(UIDriver::MiddleOf(ObjectAt("IngamePVEWindow/Ok")).x, 60 + kHalfWidth, 0.01f);
    const Vector3 pixel =
        UIManager::UICamera()->WorldToScreenPoint(ObjectAt("IngamePVEWindow/Ok").GetTransform().Position());
    EXPECT_NEAR(pixel.x, 60, 0.1f);
}

TEST_F(WindowFlowTest, SetsSortingOrderOfCanvases) {
    Define("A", "DiaryWindow", "wndType='Hint' sortingOrder='10'", R"("children": [
        {"name": "One", "active": false, "Canvas": {}, "CanvasSortLayerOffset": {"offset": 50}}, {"name": "Two", "Canvas": {}}])");
    windows->ShowWindow("A", false);
    EXPECT_EQ(At<Canvas>("A").SortingOrder(), 2010);
    EXPECT_EQ(At<Canvas>("A/One").SortingOrder(), 2061);
    EXPECT_EQ(At<Canvas>("A/Two").SortingOrder(), 2012);
}

TEST_F(WindowFlowTest, UpdatesCommonFunctionPage) {
    Define("CommonFuncWindow", "DiaryWindow", "ignoreFuncValue='true' stack='false'");
    // Each bit of `funcValue` stands for an entry of the page. In 65541, the bits 0, 2 and 16 are set, but there are
    // only 16 entries.
    Define("A", "Common.LuaWindow", "funcValue='65541'");
    Define("B", "Common.LuaWindow", "funcValue='2'");
    Define("N", "Common.LuaWindow", "wndType='Notice'");
    Define("Z", "Common.LuaWindow");
    const auto entries = [&] {
        std::string bits;
        for (const ScriptValue& entry : diary.args) bits += entry.To<bool>() ? '1' : '0';
        return bits;
    };
    windows->ShowWindow("A", false);
    EXPECT_EQ(entries(), "1010000000000000");
    for (const char* name : {"B", "N", "Z"}) windows->ShowWindow(name, false);
    EXPECT_EQ(entries(), "0100000000000000");
    EXPECT_EQ(Steps(), "CommonFuncWindow.create CommonFuncWindow.show CommonFuncWindow.refresh CommonFuncWindow.hide ");
    SetGlobal("windows", windows);
    EXPECT_EQ(Eval("windows:RefreshCommonFuncPage(windows:GetWindow('A')) windows:RefreshCommonFuncPage(nil)"), "");
    EXPECT_EQ(entries(), "1010000000000000");
}

TEST_F(WindowFlowTest, RestoresSavedButtonPositions) {
    Define("A", "DiaryWindow", "", kOneButton);
    windows->ShowWindow("A", false);
    const auto apply = [&](const std::string& text) {
        Files::Write(Folders::PersistentData() + "/SettingTemplate.json", text);
        windows->SetWindowUserDefinedButton(*windows->GetWindow("A"));
    };
    SceneObject& button = ObjectAt("A/Ok");
    SetActiveByLocal(button, false);
    apply(R"({"buttonInfos": [
        {"windowName": "A", "buttonPath": "Ok", "defaultPos": {"x": 30, "y": 40, "z": 0}, "defaultSize": 2, "more": 1},
        {"windowName": "B", "buttonPath": "Ok"}, {"windowName": "A", "buttonPath": ""}, {"windowName": "A", "buttonPath": "No"}]})");
    apply("{\"buttonInfos\": [");
    SetActiveByLocal(button, true);
    EXPECT_EQ(button.GetTransform().LocalPosition(), Vector3(30, 40, 0));
    EXPECT_EQ(button.GetTransform().LossyScale(), Vector3(2, 2, 2));

    // The file starts with a byte order mark, like all files that scripts write.
    WriteAllText(Folders::PersistentData() + "/SettingTemplate.json",
                 R"({"buttonInfos": [{"windowName": "A", "buttonPath": "Ok", "defaultPos": [50, 60, 0]}]})");
    windows->SetWindowUserDefinedButton(*windows->GetWindow("A"));
    EXPECT_EQ(button.GetTransform().LocalPosition(), Vector3(50, 60, 0));
}

TEST_F(WindowFlowTest, LeavingStageDestroysItsWindows) {
    for (const char* type : {"Normal", "Fixed", "Hint", "Tutorial", "Notice"}) {
        Define(type, "DiaryWindow", Format("wndType='{0}'", type));
        windows->ShowWindow(type, false);
    }
    Define("Ahead", "DiaryWindow");
    windows->PreCreateWindow("Ahead");
    windows->DestroyWindow("Hint", true);
    WndStage("Stage").OnExit({});
    RunFrames(1);
    EXPECT_EQ(Shown(), "Tutorial");
    EXPECT_EQ(windows->UIRoot()->ChildCount(), 3u) << "the tutorial window, the camera and the mask should remain";
}

TEST_F(WindowFlowTest, DestroyedWindowsLeaveNothingBehind) {
    Define("A", "DiaryWindow", "blur='true'", R"("children": [{"name": "T", "TMPTextProxy": {"m_text": "x"}}])");
    PutTemplate("Prefab/UI/Sub_Prefab/Blur", R"({"name": "Blur"})");
    const auto source = AssetPaths::Load<ObjectTemplate>("A");
    const auto blur = AssetPaths::Load<ObjectTemplate>("Prefab/UI/Sub_Prefab/Blur");
    const auto count = [&] {
        return std::vector<long>{std::ssize(SceneObject::FindObjectsOfType<Component>(true)), source.use_count(),
                                 blur.use_count(), TMPTextPool::Instance()->BorrowedCount()};
    };
    const auto before = count();
    for (int i = 0; i < 1000; ++i) {
        windows->ShowWindow("A", i % 2);
        ASSERT_EQ(ObjectAt("A").GetTransform().Children().front()->Object().Name(), "Blur(Clone)");
        windows->GetWindow("A")->ScheduleUpdate();
        windows->DestroyWindow("A", false);
        RunFrames(1);
    }
    Steps();
    RaiseEvent(Quillory_ECS_UI_ClosePhraseMenu);
    RunFrames(1);
    EXPECT_EQ(Steps(), "");
    EXPECT_EQ(count(), before);
    EXPECT_EQ(Eval("local n = 0 for _ in pairs(Util.disableObj) do n = n + 1 end return n < 600"), "true");
}

TEST_F(WindowFlowTest, VideoTextureIsReleasedAtTermination) {
    Manager::RegisterManager<AssetsManager>("global");
    Manager::Init();
    auto& player = SceneObject::Create("VideoPlayer", &windows->GetTransform()).AddComponent<VideoPlayer>();
    const Transform* root = windows->UIRoot();
    windows->Terminate();
    windows->Init();
    EXPECT_EQ(windows->UIRoot(), root);
    auto& image = SceneObject::Create("Screen").AddComponent<RawImage>();
    windows->CGTexture(&image.Object());
    EXPECT_EQ(image.GetTexture()->Width(), 960)
        << "the texture should have half the screen's width at the lowest quality";
    windows->PlayVideo("Intro.mp4", "No/Picture");
    EXPECT_TRUE(player.IsPlaying() && player.url.ends_with("/Intro.mp4"));
    windows->StopVideo();
    EXPECT_FALSE(player.IsPlaying() || player.Object().ActiveSelf());
    windows->Terminate();
    EXPECT_FALSE(player.targetTexture || windows->CGPlayer());
}

TEST_F(WindowFlowTest, OnlyAsksScriptsAboutTutorialWindows) {
    EXPECT_TRUE(IsWindowCanNotFocus("ShopTipsWindow", "s"));
    EXPECT_FALSE(IsWindowCanNotFocus("TutorialEnterShop", "s"));
    // The function receives the name without "TutorialEnter", and the second argument of IsWindowCanNotFocus.
    Eval(
        "TutorialDataCenter = {IsCanOpenStepWhenAlreadyOpenedTut = function(window, step) "
        "return not (window == 'Bag' and step == 's') end}");
    EXPECT_TRUE(IsWindowCanNotFocus("TutorialEnterShop", "s"));
    EXPECT_FALSE(IsWindowCanNotFocus("TutorialEnterBag", "s"));
    EXPECT_FALSE(IsWindowCanNotFocus("Shop", "s"));
}

}  // namespace Quillory
