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
using ::testing::IsEmpty;

namespace {

/// What happened to all windows of the class `DiaryWindow`.
struct Diary {
    /// The functions that were called, such as "A.show" for the window A.
    std::vector<std::string> steps;
    /// Called for each step, with its name, such as "show".
    Delegate<void(Window&, const std::string&)> onStep;
    /// Arguments of the last call of `OnShow` or `OnRefresh`.
    ScriptValues args;
};

class DiaryWindow final : public Window {
    void Note(const std::string& step) {
        auto& diary = Runtime::State<Diary>();
        diary.steps.push_back(GetName() + "." + step);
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
    /// Returns the steps since the last call.
    std::vector<std::string> TakeSteps() { return std::exchange(diary.steps, {}); }
    /// Returns the names of all visible windows, in alphabetical order.
    std::vector<std::string> ShownWindows() {
        std::vector<std::string> names;
        for (const auto& [name, prof] : windows->GetWndProfs()) {
            const Window* window = windows->GetWindow(name);
            if (window && window->IsShowed()) names.push_back(name);
        }
        return names;
    }
    /// Returns whether the button of the window "Free" can be tapped. It can't while the input is blocked.
    bool InputIsFree() { return bool(ui.Tap("Free/Ok")); }
    void ShowFreeButton() {
        Define("Free", "DiaryWindow", "stack='false' wndType='Fixed'", kOneButton);
        windows->ShowWindow("Free", kNotAnimated);
        RunFrames(1);
        TakeSteps();
    }

    /// Defines the window L. Its animations last until the script variable `hasEnded` is true, and note their start.
    void DefineAnimatedWindow() {
        Define("L", "Common.LuaWindow", "Async='false'");
        // For each animation, `WindowOnAction` returns a function that starts it, and one that returns whether it has
        // ended.
        Eval("function WindowOnAction(action) if action:find('Animation') then return GetAnimation() end end");
        Eval(R"(
            local function Start() Note('started') end
            local function HasEnded() return hasEnded end
            function GetAnimation() return Start, HasEnded end)");
    }
    /// Defines a window whose button is 100 wide, and at the window's left edge.
    void DefineButtonAtEdge(const char* window, const char* attributes) {
        Define(window, "DiaryWindow", attributes,
               R"("children": [{"name": "Ok", "rect": {"anchor": "left"}, "Image": {}}])");
    }
    /// Returns the distance between the left edges of the screen and of the window's button.
    float LeftOfButton(const std::string& window) {
        constexpr float kHalfWidth = 50;
        return UIDriver::MiddleOf(ObjectAt(window + "/Ok")).x - kHalfWidth;
    }
    /// Defines the page that shows the common functions of the current window, and the windows A, B and "Empty".
    void DefineCommonFunctions() {
        Define("CommonFuncWindow", "DiaryWindow", "ignoreFuncValue='true' stack='false'");
        // Each bit of `funcValue` stands for an entry of the page. There are only 16 entries, so bit 16 has no effect.
        Define("A", "Common.LuaWindow", Format("funcValue='{0}'", 1 << 0 | 1 << 2 | 1 << 16));
        Define("B", "Common.LuaWindow", Format("funcValue='{0}'", 1 << 1));
        Define("Empty", "Common.LuaWindow");
    }
    /// Returns the numbers of the entries that the page shows.
    std::vector<int> CommonFunctions() {
        EXPECT_EQ(diary.args.size(), 16u);
        std::vector<int> shown;
        for (int entry = 0; entry < std::ssize(diary.args); ++entry) {
            if (diary.args[entry].To<bool>()) shown.push_back(entry);
        }
        return shown;
    }
    /// Moves the button of window A as the player has saved it in this JSON text.
    void ApplyButtonPositions(const std::string& saved) {
        Files::Write(Folders::PersistentData() + "/SettingTemplate.json", saved);
        windows->SetWindowUserDefinedButton(*windows->GetWindow("A"));
    }

    Diary& diary = Runtime::State<Diary>();
};

TEST_F(WindowFlowTest, StackHidesAndRestoresWindowsByType) {
    Define("A", "DiaryWindow", "showMode='HideOther'");
    Define("B", "Common.LuaWindow", "showMode='HideOther'");
    Define("C", "DiaryWindow", "showMode='HideOther' wndType='Fixed'");
    Define("D", "DiaryWindow");
    enum Action { Show, Hide };
    const struct {
        Action action;
        const char* name;
        std::vector<std::string> shown;
    } steps[] = {
        // B hides A, which then returns.
        {Show, "A", {"A"}},
        {Show, "B", {"B"}},
        {Hide, "B", {"A"}},
        // C has another type than A, so both are visible.
        {Show, "C", {"A", "C"}},
        // A is already on the stack, so the windows above it are hidden.
        {Show, "A", {"A"}},
        // D doesn't hide other windows, but B hides both.
        {Show, "D", {"A", "D"}},
        {Show, "B", {"B"}},
        {Hide, "B", {"A", "D"}},
        // A isn't on top when it is hidden. It stays on the stack, and returns together with D.
        {Hide, "A", {"D"}},
        {Show, "B", {"B"}},
        {Hide, "B", {"A", "D"}},
        {Show, "Unknown", {"A", "D"}},
    };
    for (const auto& [action, name, shown] : steps) {
        if (action == Show) windows->ShowWindow(name, kNotAnimated);
        else windows->HideWindow(name, kNotAnimated);
        EXPECT_EQ(ShownWindows(), shown) << name;
    }
}

TEST_F(WindowFlowTest, CreatedWindowIsHiddenUntilShown) {
    Define("A", "DiaryWindow");
    windows->PreCreateWindow("A");
    const SceneObject* root = &ObjectAt("A");
    EXPECT_THAT(TakeSteps(), IsEmpty()) << "should only have created the object";
    windows->CreateWindow("A");
    EXPECT_THAT(TakeSteps(), ElementsAre("A.create", "A.hide"));
    EXPECT_EQ(windows->GetWindow("A")->gameObject(), root);
    windows->ShowWindow("A", kAnimated);
    windows->ShowWindow("A", kAnimated);
    EXPECT_THAT(TakeSteps(), ElementsAre("A.show")) << "should only be shown once";
}

TEST_F(WindowFlowTest, PassesModelAndOtherArguments) {
    Define("A", "DiaryWindow");
    // A model is an object that the caller shares with the window.
    const auto model = std::make_shared<Diary>();
    windows->ShowWindow("A", kAnimated, {model, 7});
    EXPECT_EQ(Argument<std::shared_ptr<Diary>>(diary.args, 0), model);
    EXPECT_EQ(Argument<int>(diary.args, 1), 7);
    EXPECT_EQ(Argument<int>(diary.args, 2), 0) << "missing arguments should have a default value";
}

TEST_F(WindowFlowTest, ReceivesUpdatesAndEventsUntilDestroyed) {
    Define("A", "DiaryWindow");
    windows->ShowWindow("A", kAnimated);
    TakeSteps();
    const Ref<Window> window = windows->GetWindow("A");
    // Each call adds another update per frame.
    window->ScheduleUpdate();
    window->ScheduleUpdate();
    RunFrames(1);
    RaiseEvent(Quillory_ECS_UI_ClosePhraseMenu);
    EXPECT_THAT(TakeSteps(), ElementsAre("A.update", "A.update", "A.event"));

    windows->DestroyWindow("A", kNotAnimated);
    window->Destroy(false);  // A second call does nothing.
    RaiseEvent(Quillory_ECS_UI_ClosePhraseMenu);
    RunFrames(1);
    EXPECT_THAT(TakeSteps(), ElementsAre("A.hide", "A.close"));
    EXPECT_FALSE(window);
}

TEST_F(WindowFlowTest, TipAboutShortenedTextReplacesOpenTip) {
    LocalizationManager texts;
    Manager::RegisterManager(texts, "global");
    Define("TipsWindow", "DiaryWindow", "wndType='Hint'");
    Open(R"({"name": "Field", "Image": {}, "InputField": {}, "InputFieldLengthLimit": {"CharacterLimit": 3}})");
    // Of this window's four arguments, the third one is the text that it shows.
    const auto shownTip = [this] { return Argument<std::string>(diary.args, 2); };
    windows->ShowWindow("TipsWindow", kAnimated, {true, true, "another tip", 2});

    At<InputField>("W/Field").onEndEdit.Invoke("abc");
    RunFrames(2);
    EXPECT_THAT(ShownWindows(), ElementsAre("TipsWindow", "W"));
    EXPECT_EQ(shownTip(), "another tip") << "the typed text isn't longer than the limit";

    At<InputField>("W/Field").onEndEdit.Invoke("abcd");
    RunFrames(2);
    EXPECT_THAT(ShownWindows(), ElementsAre("TipsWindow", "W"));
    EXPECT_EQ(shownTip(), "InputTextTooLong");
}

TEST_F(WindowFlowTest, ReportsEachStepToScripts) {
    Define("L", "Common.LuaWindow", "outScreen='left'");
    // For an animation, the script returns two functions: one starts it, and the other returns whether it has ended.
    // This window has no animations.
    Eval(R"(
        function WindowOnAction(action, name, window, first, ...)
            kept = window
            Note(action, name, first == window.gameObject and "root" or first, ...)
            return nil, nil
        end)");
    SetGlobal("windows", windows);
    Eval("animated, notAnimated = true, false");
    // The script notes the step, the window's name and the arguments, or nil if there are none. `OnCreateView` and
    // `OnShow` receive those of `ShowWindow`, and `HideModel` the window's attribute "outScreen".
    Eval("windows:ShowWindow('L', animated, 1, nil, 'c')");
    EXPECT_THAT(TakeNotes(), ElementsAre("OnCreateView,L,root,1,nil,c", "HideModel,L,left", "ShowAnimation,L,nil",
                                         "OnShow,L,1,nil,c"));
    Eval("windows:RefreshWindow('L')");
    EXPECT_THAT(TakeNotes(), ElementsAre("OnRefresh,L,nil"));
    Eval("windows:HideWindow('L', notAnimated)");
    EXPECT_THAT(TakeNotes(), ElementsAre("OnHide,L,nil"));
    Eval("windows:RefreshWindow('L') windows:DestroyWindow('L', notAnimated)");
    EXPECT_THAT(TakeNotes(), ElementsAre("OnCloseView,L,nil")) << "hidden windows shouldn't be refreshed";
    RunFrames(1);
    EXPECT_EQ(Eval("return IsNull(kept)"), "true") << "the script's reference to the window should be null now";
}

TEST_F(WindowFlowTest, BlocksInputOnlyDuringItsAnimation) {
    ShowFreeButton();
    DefineAnimatedWindow();
    windows->ShowWindow("L", kAnimated);
    EXPECT_THAT(TakeNotes(), ElementsAre("started"));
    EXPECT_FALSE(InputIsFree());
    Eval("hasEnded = true");
    RunFrames(1);
    EXPECT_TRUE(InputIsFree());
}

TEST_F(WindowFlowTest, DestroyedWindowEndsItsAnimation) {
    ShowFreeButton();
    DefineAnimatedWindow();
    windows->ShowWindow("L", kNotAnimated);
    windows->HideWindow("L", kAnimated);
    EXPECT_FALSE(InputIsFree());
    windows->DestroyWindow("L", kNotAnimated);
    EXPECT_TRUE(InputIsFree());
}

TEST_F(WindowFlowTest, InvalidAnimationIsReportedAndSkipped) {
    ShowFreeButton();
    DefineAnimatedWindow();
    for (const char* answer : {"error('bad')", "return", "return 1, 2", "return error, nil", "return nil, error"}) {
        SCOPED_TRACE(answer);
        Eval(Format("function GetAnimation() {0} end", answer));
        windows->ShowWindow("L", kAnimated);
        RunFrames(2);
        EXPECT_TRUE(InputIsFree());
        EXPECT_TRUE(windows->GetWindow("L")->IsShowed());
        EXPECT_EQ(TakeErrors().size(), 1u);

        windows->HideWindow("L", kAnimated);
        RunFrames(2);
        EXPECT_TRUE(InputIsFree());
        EXPECT_FALSE(windows->GetWindow("L")->IsShowed());
        EXPECT_EQ(TakeErrors().size(), 1u);
    }
}

TEST_F(WindowFlowTest, ShowCancelsAnimatedDestruction) {
    ShowFreeButton();
    Define("A", "DiaryWindow", "Async='false'");
    windows->ShowWindow("A", /*auto_animation=*/false);
    // Show the window again while it is being hidden.
    windows->DestroyWindow("A", /*auto_animation=*/true);
    RunFrames(1);
    windows->GetWindow("A")->ShowForce();
    RunFrames(20);
    EXPECT_THAT(TakeSteps(), ElementsAre("A.create", "A.show", "A.hide", "A.show"));
    EXPECT_TRUE(InputIsFree());
    // The hide animation takes 0.2 seconds, or 6 frames.
    windows->DestroyWindow("A", /*auto_animation=*/true);
    RunFrames(2);
    EXPECT_THAT(TakeSteps(), ElementsAre("A.hide"));
    RunFrames(10);
    EXPECT_THAT(TakeSteps(), ElementsAre("A.close"));
}

TEST_F(WindowFlowTest, WindowsMayCloseDuringAnyStep) {
    Define("A", "DiaryWindow", "Async='false' showMode='HideOther'");
    Define("B", "DiaryWindow");
    ShowFreeButton();
    for (const std::string when : {"create", "show", "update", "hide", "close"}) {
        SCOPED_TRACE(when);
        windows->ShowWindow("B", kNotAnimated);
        // In this step of A, close both windows. `Free` has another type, and stays open.
        diary.onStep = [&](Window& window, const std::string& step) {
            if (window.GetName() == "A" && step == "show") window.ScheduleUpdate();
            if (window.GetName() == "A" && step == when) windows->DestroyWindows(WindowType::Normal);
        };
        windows->ShowWindow("A", kAnimated);
        RunFrames(3);
        windows->DestroyWindow("A", kAnimated);
        RunFrames(10);
        const std::vector<std::string> steps = TakeSteps();
        EXPECT_EQ(std::ranges::count(steps, "A.close"), 1);
        EXPECT_EQ(std::ranges::count(steps, "B.close"), 1);
        EXPECT_THAT(ShownWindows(), ElementsAre("Free"));
        EXPECT_TRUE(InputIsFree());
    }
}

TEST_F(WindowFlowTest, ReportsMissingPartsAndContinues) {
    files["Table"] = "<data><Window name='Lost' type='DiaryWindow' prefab='Nowhere'/></data>";
    windows->LoadWindowXML("Table");
    // The template is missing. The window exists nevertheless, but none of its functions is ever called.
    EXPECT_THROW(windows->ShowWindow("Lost", kAnimated), Error);
    windows->ShowWindow("Lost", kAnimated);
    EXPECT_TRUE(windows->ContainWindow("Lost"));
    windows->DestroyWindow("Lost", kAnimated);
    EXPECT_FALSE(windows->ContainWindow("Lost"));
    EXPECT_THAT(TakeSteps(), IsEmpty());

    // This window looks for a button that its template doesn't contain.
    Define("A", "DiaryWindow");
    diary.onStep = [](Window& window, const std::string& step) {
        if (step == "create") window.Child<Button>("Buy");
    };
    windows->ShowWindow("A", kNotAnimated);
    EXPECT_THAT(TakeErrors(), ElementsAre(::testing::AllOf(HasSubstr("A.OnCreateView"), HasSubstr("Buy"))));
    EXPECT_THAT(ShownWindows(), ElementsAre("A"));
}

TEST_F(WindowFlowTest, FollowsSafeArea) {
    DefineButtonAtEdge("A", "");
    DefineButtonAtEdge("Wide", "renderOutsideSafeArea='true'");
    windows->PreCreateWindow("A");
    windows->ShowWindow("Wide", kNotAnimated);
    Screen::SetSafeInsets(/*left=*/100, 0, 0, 0);
    RunFrames(1);
    windows->CreateWindow("A");
    EXPECT_FALSE(ui.Tap("A/Ok")) << "the window is still hidden";
    windows->ShowWindow("A", kNotAnimated);
    EXPECT_NEAR(LeftOfButton("A"), 100, 0.01f);
    Screen::SetSafeInsets(/*left=*/60, 0, 60, 0);
    RunFrames(1);
    EXPECT_NEAR(LeftOfButton("A"), 60, 0.01f);
    EXPECT_NEAR(LeftOfButton("Wide"), 0, 0.01f) << "should ignore the safe area";
}

TEST_F(WindowFlowTest, HiddenWindowReturnsToItsPositionAfterMoves) {
    // `MoveIngameWindowsOutScreen` affects several windows, which it knows by name.
    const std::string window = "IngamePVEWindow";
    DefineButtonAtEdge(window.c_str(), "");
    Screen::SetSafeInsets(/*left=*/60, 0, 60, 0);
    windows->ShowWindow(window, kNotAnimated);
    // The canvas fits itself to the screen in the next frame.
    RunFrames(1);
    windows->HideWindow(window, kNotAnimated);
    MoveIngameWindowsOutScreen({-5000, -5000, 0});
    MoveIngameWindowsOutScreen({});
    windows->ShowWindow(window, kNotAnimated);
    EXPECT_NEAR(LeftOfButton(window), 60, 0.01f);
    const Vector3 pixel = UIManager::UICamera()->WorldToScreenPoint(ObjectAt(window + "/Ok").GetTransform().Position());
    EXPECT_NEAR(pixel.x, 60, 0.1f) << "the button's origin is its left edge";
}

TEST_F(WindowFlowTest, SetsSortingOrderOfCanvases) {
    Define("A", "DiaryWindow", "wndType='Hint' sortingOrder='10'", R"("children": [
        {"name": "One", "active": false, "Canvas": {}, "CanvasSortLayerOffset": {"offset": 50}}, {"name": "Two", "Canvas": {}}])");
    windows->ShowWindow("A", kNotAnimated);
    // Hints begin at 2000, and this window at 10 above that. Each canvas has the next order, plus its own offset.
    constexpr int kFirst = 2000 + 10;
    EXPECT_EQ(At<Canvas>("A").SortingOrder(), kFirst);
    EXPECT_EQ(At<Canvas>("A/One").SortingOrder(), kFirst + 1 + 50);
    EXPECT_EQ(At<Canvas>("A/Two").SortingOrder(), kFirst + 2);
}

TEST_F(WindowFlowTest, CommonFunctionPageFollowsCurrentWindow) {
    DefineCommonFunctions();
    windows->ShowWindow("A", kNotAnimated);
    EXPECT_THAT(CommonFunctions(), ElementsAre(0, 2));
    EXPECT_THAT(TakeSteps(), ElementsAre("CommonFuncWindow.create", "CommonFuncWindow.show"));
    windows->ShowWindow("B", kNotAnimated);
    EXPECT_THAT(CommonFunctions(), ElementsAre(1));
    EXPECT_THAT(TakeSteps(), ElementsAre("CommonFuncWindow.refresh"));
    windows->ShowWindow("Empty", kNotAnimated);
    EXPECT_THAT(TakeSteps(), ElementsAre("CommonFuncWindow.hide")) << "a window without entries doesn't need the page";
}

TEST_F(WindowFlowTest, NoticesLeaveCommonFunctionPageAsItIs) {
    DefineCommonFunctions();
    Define("Notice", "Common.LuaWindow", "wndType='Notice'");
    windows->ShowWindow("B", kNotAnimated);
    TakeSteps();
    windows->ShowWindow("Notice", kNotAnimated);
    EXPECT_THAT(TakeSteps(), IsEmpty());
}

TEST_F(WindowFlowTest, ScriptsRefreshCommonFunctionPage) {
    DefineCommonFunctions();
    for (const char* window : {"A", "B", "Empty"}) windows->ShowWindow(window, kNotAnimated);
    SetGlobal("windows", windows);
    EXPECT_EQ(Eval("windows:RefreshCommonFuncPage(windows:GetWindow('A')) windows:RefreshCommonFuncPage(nil)"), "");
    EXPECT_THAT(CommonFunctions(), ElementsAre(0, 2)) << "the second call should have no effect";
}

TEST_F(WindowFlowTest, RestoresSavedPositionOfHiddenButton) {
    Define("A", "DiaryWindow", "", kOneButton);
    windows->ShowWindow("A", kNotAnimated);
    SceneObject& button = ObjectAt("A/Ok");
    SetActiveByLocal(button, false);
    // The entries for other windows or missing buttons are ignored.
    ApplyButtonPositions(R"({"buttonInfos": [
        {"windowName": "A", "buttonPath": "Ok", "defaultPos": {"x": 30, "y": 40, "z": 0}, "defaultSize": 2, "more": 1},
        {"windowName": "B", "buttonPath": "Ok"}, {"windowName": "A", "buttonPath": ""}, {"windowName": "A", "buttonPath": "No"}]})");
    // A malformed file must not change anything.
    ApplyButtonPositions("{\"buttonInfos\": [");
    SetActiveByLocal(button, true);
    EXPECT_EQ(button.GetTransform().LocalPosition(), Vector3(30, 40, 0));
    EXPECT_EQ(button.GetTransform().LossyScale(), Vector3(2, 2, 2));
}

TEST_F(WindowFlowTest, ReadsButtonPositionsThatScriptsHaveSaved) {
    Define("A", "DiaryWindow", "", kOneButton);
    windows->ShowWindow("A", kNotAnimated);
    // Like all files that scripts write, this one starts with a byte order mark.
    WriteAllText(Folders::PersistentData() + "/SettingTemplate.json",
                 R"({"buttonInfos": [{"windowName": "A", "buttonPath": "Ok", "defaultPos": [50, 60, 0]}]})");
    windows->SetWindowUserDefinedButton(*windows->GetWindow("A"));
    EXPECT_EQ(ObjectAt("A/Ok").GetTransform().LocalPosition(), Vector3(50, 60, 0));
}

TEST_F(WindowFlowTest, LeavingStageDestroysItsWindows) {
    for (const char* type : {"Normal", "Fixed", "Hint", "Tutorial", "Notice"}) {
        Define(type, "DiaryWindow", Format("wndType='{0}'", type));
        windows->ShowWindow(type, kNotAnimated);
    }
    // Also leave a window that was only prepared, and one whose hide animation is running.
    Define("Ahead", "DiaryWindow");
    windows->PreCreateWindow("Ahead");
    windows->DestroyWindow("Hint", /*auto_animation=*/true);
    WndStage("Stage").OnExit({});
    RunFrames(1);
    EXPECT_THAT(ShownWindows(), ElementsAre("Tutorial")) << "all other types should be closed";
    EXPECT_EQ(windows->UIRoot()->ChildCount(), 3u) << "the tutorial window, the camera and the mask should remain";
}

TEST_F(WindowFlowTest, DestroyedWindowsLeaveNothingBehind) {
    Define("A", "DiaryWindow", "blur='true'", R"("children": [{"name": "T", "TMPTextProxy": {"m_text": "x"}}])");
    PutTemplate("Prefab/UI/Sub_Prefab/Blur", R"({"name": "Blur"})");
    const auto source = AssetPaths::Load<ObjectTemplate>("A");
    const auto blur = AssetPaths::Load<ObjectTemplate>("Prefab/UI/Sub_Prefab/Blur");
    // Counts everything that a window could leave behind: components, references to its templates, and labels.
    const auto count = [&] {
        return std::vector<long>{std::ssize(SceneObject::FindObjectsOfType<Component>(true)), source.use_count(),
                                 blur.use_count(), TMPTextPool::Instance()->BorrowedCount()};
    };
    const auto before = count();
    for (int i = 0; i < 1000; ++i) {
        const bool isAnimated = i % 2 != 0;
        windows->ShowWindow("A", isAnimated);
        ASSERT_EQ(ObjectAt("A").GetTransform().Children().front()->Object().Name(), "Blur(Clone)");
        windows->GetWindow("A")->ScheduleUpdate();
        windows->DestroyWindow("A", kNotAnimated);
        RunFrames(1);
    }
    TakeSteps();
    RaiseEvent(Quillory_ECS_UI_ClosePhraseMenu);
    RunFrames(1);
    EXPECT_THAT(TakeSteps(), IsEmpty());
    EXPECT_EQ(count(), before);
    // The list of hidden objects is cleaned up now and then. It must not contain an entry for each of the 1000 windows.
    EXPECT_EQ(Eval("local n = 0 for _ in pairs(Util.disableObj) do n = n + 1 end return n < 600"), "true");
}

TEST_F(WindowFlowTest, PlaysVideoIntoTextureUntilTermination) {
    Manager::RegisterManager<AssetsManager>("global");
    Manager::Init();
    auto& player = SceneObject::Create("VideoPlayer", &windows->GetTransform()).AddComponent<VideoPlayer>();
    // Start the manager again, so that it finds the video player.
    const Transform* root = windows->UIRoot();
    windows->Terminate();
    windows->Init();
    EXPECT_EQ(windows->UIRoot(), root) << "should reuse the root";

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
    EXPECT_TRUE(IsWindowCanNotFocus("ShopTipsWindow", "step")) << "tips can never have the focus";
    EXPECT_FALSE(IsWindowCanNotFocus("TutorialEnterShop", "step")) << "there is no script to ask yet";
    // The script receives the name without "TutorialEnter", and the second argument of `IsWindowCanNotFocus`.
    Eval(R"(TutorialDataCenter = {IsCanOpenStepWhenAlreadyOpenedTut = function(tutorial, step)
            return not (tutorial == "Bag" and step == "step")
        end})");
    EXPECT_TRUE(IsWindowCanNotFocus("TutorialEnterShop", "step"));
    EXPECT_FALSE(IsWindowCanNotFocus("TutorialEnterBag", "step"));
    EXPECT_FALSE(IsWindowCanNotFocus("Shop", "step")) << "only tutorial windows depend on the script";
}

}  // namespace Quillory
