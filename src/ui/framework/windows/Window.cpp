#include "ui/framework/windows/Window.h"

#include "assets/Assets.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"
#include "core/tasks/SchedularManager.h"
#include "engine/scene/AwakeDeferral.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/framework/texts/TMPTextProxy.h"
#include "ui/framework/visibility/UIGameObjectExt.h"
#include "ui/framework/windows/Blur.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

namespace {

constexpr const char* kBlurTemplate = "Prefab/UI/Sub_Prefab/Blur";

Window::Callbacks& WindowCallbacks() {
    return Runtime::State<Window::Callbacks>();
}

void BlockInput(bool blocks) {
    WindowCallbacks()._activeMask(blocks);
}

std::map<std::string, WindowClass::Factory>& WindowClasses() {
    static std::map<std::string, WindowClass::Factory> classes;
    return classes;
}

}  // namespace

WindowClass::WindowClass(const char* type, Factory make) {
    if (!WindowClasses().emplace(type, make).second) throw Error(Format("two window classes {0}", type));
}

std::unique_ptr<Window> WindowClass::Make(const std::string& type) {
    const auto found = WindowClasses().find(type);
    return found == WindowClasses().end() ? nullptr : found->second();
}

void Window::Create(const ScriptValues& args) {
    SetLabelsBorrowed(true);
    Guard("OnCreateView", [&] { OnCreateView(args); });
}

void Window::Show(bool auto_animation, const ScriptValues& args) {
    if (_IsLogicShow || mClosed) return;
    if (_showed) EndHide();
    if (!_gameObject) return;
    BeginShow();
    if (!auto_animation || wndProf.Async) EndShow();
    if (auto_animation) Animate(&Window::OnShowAnimation, !wndProf.Async, wndProf.Async ? nullptr : &Window::EndShow);
    if (!mClosed) Guard("OnShow", [&] { OnShow(args); });
}

void Window::ShowForce() {
    if (!_gameObject || mClosed) return;
    BeginShow();
    Guard("OnShow", [this] { OnShow({}); });
    if (mClosed) return;
    if (auto* windows = Manager::Get<UIManager>()) windows->RefreshCommonFuncPage(this);
    Guard("HideModel", [this] { HideModel(); });
}

void Window::BeginShow() {
    if (std::exchange(mAnimatesDestruction, false)) {
        _deleting = false;
        ++mDestructionId;
    }
    _IsLogicShow = true;
    SetLabelsBorrowed(true);
    SetRootActive(true);
    SetBlur(true);
    _showed = true;
}

void Window::EndShow() {
    if (_IsLogicShow) Guard("HideModel", [this] { HideModel(); });
    if (!wndProf.Async) BlockInput(false);
    WindowCallbacks()._checkView(*this);
}

void Window::Hide(bool bAnim) {
    if (!CheckHide()) return;
    BeginHide();
    bAnim ? Animate(&Window::OnHideAnimation, !wndProf.Async, &Window::EndHide) : EndHide();
}

void Window::HideForce() {
    if (!_gameObject || mClosed) return;
    BeginHide();
    EndHide();
}

void Window::BeginHide() {
    _IsLogicShow = false;
    Guard("OnHide", [this] { OnHide(); });
    if (!_IsLogicShow) SetLabelsBorrowed(false);
}

void Window::EndHide() {
    if (_IsLogicShow) return;
    if (!wndProf.Async) BlockInput(false);
    _showed = false;
    SetBlur(false);
    SetRootActive(false);
}

void Window::Refresh(const ScriptValues& args) {
    if (!_gameObject || mClosed) return;
    SetRootActive(true);
    Guard("OnRefresh", [&] { OnRefresh(args); });
}

void Window::Animate(Routine (Window::*animation)(), bool blocksInput, Step end) {
    if (mClosed) return;
    if (blocksInput) {
        ++mBlockingAnimations;
        BlockInput(true);
    }
    RoutineHandle running;
    Guard("Animation", [&] { running = Start((this->*animation)()); });
    if (end && !mClosed && !Start(AwaitAnimation(running, blocksInput, end))) EndAnimation(blocksInput, end);
}

/// Polls the animation in each frame. A callback wouldn't be called if the animation failed.
Routine Window::AwaitAnimation(RoutineHandle animation, bool blocksInput, Step end) {
    while (animation.Running()) co_await NextFrame{};
    EndAnimation(blocksInput, end);
}

void Window::EndAnimation(bool blocksInput, Step end) {
    if (mClosed) return;
    if (blocksInput && --mBlockingAnimations == 0) BlockInput(false);
    (this->*end)();
}

RoutineHandle Window::Start(Routine routine) {
    Component* runner = Manager::Get<CoroutineManager>();
    if (!runner) return {};
    const RoutineHandle started = runner->StartCoroutine(std::move(routine));
    std::erase_if(mRoutines, [](const RoutineHandle& old) { return !old.Running(); });
    mClosed ? runner->StopCoroutine(started) : mRoutines.push_back(started);
    return started;
}

Routine Window::OnShowAnimation() {
    co_await NextFrame{};
}

Routine Window::OnHideAnimation() {
    co_await NextFrame{};
}

void Window::Destroy(bool restore) {
    // If `restore` is false, close the window immediately, even if an earlier call is still playing its animation.
    if (_deleting && (restore || !mAnimatesDestruction)) return;
    _deleting = true;
    mAnimatesDestruction = restore;
    SetLabelsBorrowed(false);
    if (restore && Start(HideAndClose(++mDestructionId))) return;
    mAnimatesDestruction = false;
    if (!WindowCallbacks()._onDestroy.Alive()) return;
    Hide(false);
    Close();
}

Routine Window::HideAndClose(uint32_t destruction) {
    Hide(true);
    while (_showed && destruction == mDestructionId) co_await NextFrame{};
    if (destruction == mDestructionId && WindowCallbacks()._onDestroy.Alive()) Close();
}

void Window::Close() {
    if (std::exchange(mClosed, true)) return;
    mAnimatesDestruction = _showed = _IsLogicShow = false;
    if (std::exchange(mBlockingAnimations, 0) > 0) BlockInput(false);
    while (mSchedules > 0) UnscheduleUpdate();
    for (const auto& [path, asset] : std::exchange(assetMap, {})) Assets::Release(path);
    mBlurTemplate = nullptr;
    if (mTemplate) Guard("OnCloseView", [this] { OnCloseView(); });
    mEvents.Clear();
    // Return all labels, including those borrowed by table cells while the window was hidden.
    TMPTextProxy::ReturnTextToPool(gameObject());
    WindowCallbacks()._onDestroy(*this);
    if (Component* runner = Manager::Get<CoroutineManager>()) {
        for (const RoutineHandle& routine : std::exchange(mRoutines, {})) runner->StopCoroutine(routine);
    }
}

SceneObject& Window::Child(std::string_view path) const {
    const Transform* child = need(gameObject(), "root of the window").GetTransform().Find(path);
    if (!child) ThrowNoChild(path, "object");
    return child->Object();
}

void Window::ThrowNoChild(std::string_view path, std::string_view kind) {
    throw Error(Format("no {0} at {1}", kind, path));
}

bool Window::Guard(const char* callback, const Delegate<void()>& call) const {
    try {
        call();
        return true;
    } catch (const std::exception& error) {
        Debug::LogError("{0}.{1}: {2}", GetName(), callback, error.what());
        return false;
    }
}

std::optional<std::shared_ptr<AssetObject>> Window::LoadAssetInWindow(const std::string& path) const {
    const auto cached = assetMap.find(path);
    return cached == assetMap.end() ? std::nullopt : std::optional(cached->second);
}

void Window::ScheduleUpdate() {
    auto* schedules = Manager::Get<SchedularManager>();
    if (!schedules || mClosed) return;
    schedules->AddFrameSchedule(Bind<&Window::ScheduledUpdate>(this), 1, 0, -1);
    ++mSchedules;
}

void Window::UnscheduleUpdate() {
    if (mSchedules == 0) return;
    --mSchedules;
    if (auto* schedules = Manager::Get<SchedularManager>()) {
        schedules->RemoveSchedule(Bind<&Window::ScheduledUpdate>(this));
    }
}

void Window::ScheduledUpdate(float deltaTime) {
    try {
        Update(deltaTime);
    } catch (const std::exception& error) {
        Debug::LogError("{0}.Update: {1}", GetName(), error.what());
    }
}

void Window::MovePosition(const Vector3& pos) {
    if (_gameObject) SetShownPosition(*_gameObject, pos);
}

void Window::SetLabelsBorrowed(bool borrowed) {
    if (!_gameObject || std::exchange(needReturnTMP, borrowed) == borrowed) return;
    borrowed ? TMPTextProxy::CreateTextFromPool(gameObject()) : TMPTextProxy::ReturnTextToPool(gameObject());
}

void Window::SetRootActive(bool active) {
    if (_gameObject) UIGameObjectExt::UIWindowSetActiveExt(*_gameObject, active);
}

void Window::SetBlur(bool active) {
    if (wndProf.blur && !_blurLayer && _gameObject) {
        mBlurTemplate = AssetPaths::Load<ObjectTemplate>(kBlurTemplate);
        if (!mBlurTemplate) return;
        const AwakeDeferral deferral;
        _blurLayer = &mBlurTemplate->Instantiate(&_gameObject->GetTransform());
        _blurLayer->GetTransform().SetSiblingIndex(0);
        if (auto* blur = _blurLayer->GetComponent<Blur>()) blur->canvasGroup = _gameObject->GetComponent<CanvasGroup>();
    }
    SetActiveExt(_blurLayer.Get(), active);
}

SCRIPT_CLASS(Window) {
    exports.Function<&Window::GetName>();
    exports.Function<&Window::IsShowed>();
    exports.Function<&Window::IsLogicShow>();
    exports.Function<&Window::CheckHide>();
    exports.Function<&Window::MovePosition>();
    exports.Property<&Window::gameObject>("gameObject");
}

}  // namespace Quillory
