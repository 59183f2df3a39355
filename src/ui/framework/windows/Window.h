#pragma once

#include <map>

#include "core/events/Subscriptions.h"
#include "core/lua/binding/ScriptValue.h"
#include "engine/scene/SceneObject.h"
#include "ui/framework/windows/WndProf.h"

namespace Quillory {

class AssetObject;
class ObjectTemplate;

/// Returns a window argument by its index; empty if there is none. Models are passed as shared pointers.
template <class T>
T Argument(const ScriptValues& args, size_t index) {
    return index < args.size() ? args[index].To<T>() : T();
}

/// Base class of all windows. `UIManager` creates, shows, hides and destroys windows by name, and frees them at the end
/// of the frame. If an event handler such as `OnShow` throws an exception, the error is logged with the window's name,
/// and the window stays usable.
class Window : public Tracked {
public:
    /// Callbacks shared by all windows and set by `UIManager`: `Runtime::State<Window::Callbacks>()`.
    struct Callbacks {
        /// Called when a window has been shown, and when it is closed.
        Delegate<void(Window&)> _checkView, _onDestroy;
        /// Blocks all pointer input to windows, or allows it again.
        Delegate<void(bool)> _activeMask;
    };

    Window() = default;
    Window(const Window&) = delete;
    virtual ~Window() = default;

    void Create(const ScriptValues& args);
    void Show(bool auto_animation, const ScriptValues& args);
    void Hide(bool bAnim);
    /// Shows the window without an animation. Calls `OnShow` without arguments, even if the window was already visible.
    void ShowForce();
    /// Hides the window without an animation. Calls `OnHide`, even if the window was already hidden.
    void HideForce();
    /// Makes the root visible and calls `OnRefresh`, without changing the result of `IsShowed`.
    void Refresh(const ScriptValues& args = {});
    /// Destroys the window. If `restore` is true, plays the hide animation first; showing the window again during this
    /// animation cancels the destruction.
    void Destroy(bool restore);

    bool CheckHide() const { return _IsLogicShow && _showed && _gameObject; }
    /// Returns true from the moment the window starts to appear until it is completely hidden.
    bool IsShowed() const { return _showed; }
    /// Returns true from the moment the window starts to appear until it starts to hide.
    bool IsLogicShow() const { return _IsLogicShow; }
    const std::string& GetName() const { return wndProf.name; }
    const WndProf& Profile() const { return wndProf; }
    SceneObject* gameObject() const { return _gameObject.Get(); }

    /// Returns the object at a path below the root. Throws `Error` if there is none.
    SceneObject& Child(std::string_view path) const;
    template <class T>
    T& Child(std::string_view path) const {
        T* found = Child(path).GetComponent<T>();
        if (!found) ThrowNoChild(path, TypeName<T>());
        return *found;
    }

    /// Returns an asset from the window's cache. Empty if the path isn't cached; a null pointer if the asset couldn't
    /// be loaded.
    std::optional<std::shared_ptr<AssetObject>> LoadAssetInWindow(const std::string& path) const;
    /// Caches an asset until the window is closed.
    void AddAssetInWindow(const std::string& path, std::shared_ptr<AssetObject> asset) {
        assetMap.emplace(path, std::move(asset));
    }

    /// Schedules `Update` to run once per frame. Each further call makes it run once more per frame.
    void ScheduleUpdate();
    /// Undoes one call of `ScheduleUpdate`.
    void UnscheduleUpdate();
    /// Moves the window. A hidden window stays hidden, and appears at this position when it is shown.
    void MovePosition(const Vector3& pos);

protected:
    virtual void Update(float) {}
    virtual void OnCreateView(const ScriptValues&) {}
    /// Called when the window is shown. May be called again while the window is visible. The arguments may be missing.
    virtual void OnShow(const ScriptValues&) {}
    virtual Routine OnShowAnimation();
    /// Called when the window is hidden. May also be called if the window was never shown.
    virtual void OnHide() {}
    virtual Routine OnHideAnimation();
    virtual void OnCloseView() {}
    virtual void OnRefresh(const ScriptValues&) {}
    virtual void HideModel() {}

    /// Calls an event handler such as `OnShow`. If it throws an exception, logs the error with the name `callback`, and
    /// returns false.
    bool Guard(const char* callback, const Delegate<void()>& call) const;

    /// Event listeners. They are removed when the window is closed.
    Subscriptions mEvents;

private:
    friend class UIManager;

    using Step = void (Window::*)();

    [[noreturn]] static void ThrowNoChild(std::string_view path, std::string_view kind);
    /// Makes the window visible.
    void BeginShow();
    /// Completes `Show`. If the player can't use the UI during the window's animation, this is called after it.
    void EndShow();
    /// Makes the window inactive. It stays visible until `EndHide`, so that it can play its hide animation.
    void BeginHide();
    void EndHide();
    using AnimationRoutine = Routine (Window::*)();
    /// Starts an animation. Returns its routine, which has already ended if the animation failed.
    RoutineHandle StartAnimation(AnimationRoutine animation);
    /// Starts an animation, and calls `end` after it.
    void Animate(AnimationRoutine animation, bool blocksInput, Step end);
    Routine AwaitAnimation(RoutineHandle animation, bool blocksInput, Step end);
    void EndAnimation(bool blocksInput, Step end);
    /// Starts a routine that is stopped when the window is closed. Returns an empty handle if there is no coroutine
    /// manager.
    RoutineHandle Start(Routine routine);
    /// Plays the hide animation and then closes the window. `destruction` is the current `mDestructionId`.
    Routine HideAndClose(uint32_t destruction);
    void Close();
    void ScheduledUpdate(float deltaTime);
    /// Borrows labels from the pool for all texts in the window, unless it already has them.
    void BorrowLabels();
    void ReturnLabels();
    void SetRootActive(bool active);
    /// Shows or hides the blurred scene behind the window, if the window table requests it.
    void SetBlur(bool active);

    Ref<SceneObject> _gameObject;
    WndProf wndProf;
    std::map<std::string, std::shared_ptr<AssetObject>> assetMap;
    /// Whether the window has borrowed labels from the pool.
    bool needReturnTMP = false;
    /// See `IsShowed`.
    bool _showed = false;
    /// See `IsLogicShow`.
    bool _IsLogicShow = false;
    /// Whether `Destroy` has been called.
    bool _deleting = false;
    Ref<SceneObject> _blurLayer;

    /// The object templates of the window and its blur effect. They must be kept while the window is open. `mTemplate`
    /// is null if the window has never had a root object.
    std::shared_ptr<const ObjectTemplate> mTemplate, mBlurTemplate;
    std::vector<RoutineHandle> mRoutines;
    /// Number of running animations that block the input.
    int mBlockingAnimations = 0;
    /// How often `Update` is scheduled per frame.
    int mSchedules = 0;
    /// ID of the latest closing animation. Changes when another one starts, and when the window is shown again instead
    /// of being closed. When an animation ends, it only closes the window if the ID is still its own.
    uint32_t mDestructionId = 0;
    /// Whether `Destroy` has been called, but the hide animation is still running.
    bool mAnimatesDestruction = false;
    bool mClosed = false;
};

/// A window class, registered under the `type` that the window table uses for it.
struct WindowClass {
    using Factory = std::unique_ptr<Window> (*)();

    WindowClass(const char* type, Factory make);
    /// Creates a window by its class name. Returns null if the name is unknown.
    static std::unique_ptr<Window> Make(const std::string& type);
};

/// Registers a window class. Use this at the end of its .cpp file. The second form is for names with a namespace, such
/// as "Common.LuaWindow".
#define REGISTER_WINDOW(Class) REGISTER_WINDOW_AS(Class, #Class)
#define REGISTER_WINDOW_AS(Class, type)                       \
    static const ::Quillory::WindowClass Class##Registration( \
        type, []() -> std::unique_ptr<::Quillory::Window> { return std::make_unique<Class>(); });

}  // namespace Quillory
