#pragma once

#include <map>

#include "core/events/Subscriptions.h"
#include "core/lua/binding/ScriptValue.h"
#include "engine/scene/SceneObject.h"
#include "ui/framework/windows/WndProf.h"

namespace Quillory {

class AssetObject;
class ObjectTemplate;

/// An argument of a window, counted from 0; the empty value when there is none. Models travel as shared pointers.
template <class T>
T Argument(const ScriptValues& args, size_t index) {
    return index < args.size() ? args[index].To<T>() : T();
}

/// Base of all windows. `UIManager` makes, shows, hides and destroys them by name, and frees them at the end of the
/// frame. An error that leaves an override is one line with the window's name, and the sequence goes on.
class Window : public Tracked {
public:
    /// What all windows share, set by the manager: `Runtime::State<Window::Callbacks>()`.
    struct Callbacks {
        Delegate<void(Window&)> _checkView, _onDestroy;
        Delegate<void(bool)> _activeMask;
    };

    Window() = default;
    Window(const Window&) = delete;
    virtual ~Window() = default;

    void Create(const ScriptValues& args);
    void Show(bool auto_animation, const ScriptValues& args);
    void Hide(bool bAnim);
    /// Show and hide the window at once and whatever the flags say; `OnShow` gets no arguments.
    void ShowForce();
    void HideForce();
    /// Brings the root into view, also of a hidden window, whose flags stay.
    void Refresh(const ScriptValues& args = {});
    /// Destroys the window. With `restore`, after the hide animation; a show before its end calls that off.
    void Destroy(bool restore);

    bool CheckHide() const { return _IsLogicShow && _showed && _gameObject; }
    /// Whether the window is between the start of a show and the end of a hide.
    bool IsShowed() const { return _showed; }
    /// Whether the window is between the start of a show and the start of a hide.
    bool IsLogicShow() const { return _IsLogicShow; }
    const std::string& GetName() const { return wndProf.name; }
    const WndProf& Profile() const { return wndProf; }
    SceneObject* gameObject() const { return _gameObject.Get(); }

    /// The object at a path below the root; throws `Error` when it is missing.
    SceneObject& Child(std::string_view path) const;
    template <class T>
    T& Child(std::string_view path) const {
        T* found = Child(path).GetComponent<T>();
        if (!found) ThrowNoChild(path, TypeName<T>());
        return *found;
    }

    /// An asset that the window keeps; nothing for a path that is not cached. The cached asset may be none.
    std::optional<std::shared_ptr<AssetObject>> LoadAssetInWindow(const std::string& path) const;
    /// Keeps an asset by its path until the window closes.
    void AddAssetInWindow(const std::string& path, std::shared_ptr<AssetObject> asset) {
        assetMap.emplace(path, std::move(asset));
    }

    /// `ScheduleUpdate` adds one call of `Update` to each frame, and `UnscheduleUpdate` takes one away.
    void ScheduleUpdate();
    void UnscheduleUpdate();
    /// Sets where the root stands while the window is shown.
    void MovePosition(const Vector3& pos);

protected:
    virtual void Update(float) {}
    virtual void OnCreateView(const ScriptValues&) {}
    /// Called with each show, also without arguments, and for a window that is shown already.
    virtual void OnShow(const ScriptValues&) {}
    virtual Routine OnShowAnimation();
    /// Called with each hide, also for a window that has never been shown.
    virtual void OnHide() {}
    virtual Routine OnHideAnimation();
    virtual void OnCloseView() {}
    virtual void OnRefresh(const ScriptValues&) {}
    virtual void HideModel() {}

    /// Calls an override, and logs its error; false when it has failed.
    bool Guard(const char* callback, const Delegate<void()>& call) const;

    /// Listeners on events, which end when the window closes, at the latest.
    Subscriptions mEvents;

private:
    friend class UIManager;

    using Step = void (Window::*)();

    [[noreturn]] static void ThrowNoChild(std::string_view path, std::string_view kind);
    void BeginShow();
    void EndShow();
    void BeginHide();
    void EndHide();
    void Animate(Routine (Window::*animation)(), bool blocksInput, Step end);
    Routine AwaitAnimation(RoutineHandle animation, bool blocksInput, Step end);
    void EndAnimation(bool blocksInput, Step end);
    RoutineHandle Start(Routine routine);
    Routine HideAndClose(uint32_t destruction);
    void Close();
    void ScheduledUpdate(float deltaTime);
    void HoldTexts(bool hold);
    void SetRootActive(bool active);
    void SetBlur(bool active);

    Ref<SceneObject> _gameObject;
    WndProf wndProf;
    std::map<std::string, std::shared_ptr<AssetObject>> assetMap;
    bool needReturnTMP = false;
    bool _showed = false;
    bool _IsLogicShow = false;
    bool _deleting = false;
    Ref<SceneObject> _blurLayer;

    /// The templates, held while the window is open. A window without the first has never had a root.
    std::shared_ptr<const ObjectTemplate> mTemplate, mBlurTemplate;
    std::vector<RoutineHandle> mRoutines;
    int mBlockingAnimations = 0;
    int mSchedules = 0;
    /// Counts the animated destructions, and those that were called off.
    uint32_t mDestruction = 0;
    bool mLeaving = false;
    bool mClosed = false;
};

/// A class of windows under the name that the `type` of the window table gives.
struct WindowClass {
    using Factory = std::unique_ptr<Window> (*)();

    WindowClass(const char* type, Factory make);
    /// Makes a window by the name of its class; none for an unknown name.
    static std::unique_ptr<Window> Make(const std::string& type);
};

/// Ends the .cpp of a window class. The second form is for a name with namespaces: "Common.LuaWindow".
#define REGISTER_WINDOW(Class) REGISTER_WINDOW_AS(Class, #Class)
#define REGISTER_WINDOW_AS(Class, type)                       \
    static const ::Quillory::WindowClass Class##Registration( \
        type, []() -> std::unique_ptr<::Quillory::Window> { return std::make_unique<Class>(); });

}  // namespace Quillory
