#pragma once

#include "engine/base/InstanceId.h"
#include "engine/base/Ref.h"
#include "engine/scene/Methods.h"
#include "engine/scene/Routine.h"

namespace Quillory {

class SceneObject;
class Transform;

/// The component callbacks of a frame in call order: `FixedUpdate`, `Update`, `LateUpdate`.
enum class FramePhase { Fixed, Frame, Late };

/// A part of a scene object. `AddComponent` calls the constructor and `Awake`, unless a `PostponeAwake` postpones
/// `Awake`. `Start` is called in the next frame, before the first `FixedUpdate` or `Update`. An exception thrown by a
/// callback is logged, and the frame continues.
class Component : public Tracked {
public:
    Component(const Component&) = delete;
    virtual ~Component() = default;

    SceneObject& Object() const { return *mObject; }
    Transform& GetTransform() const;
    template <class T>
    T* GetComponent() const;
    /// Unique ID of the component. Components created later have higher IDs.
    int32_t InstanceId() const { return mInstanceId; }

    /// Creates a component without an object; `SceneObject::AddComponent` attaches it. The frame loop calls only the
    /// frame callbacks that `T` overrides.
    template <class T>
    static std::unique_ptr<Component> Make();

    /// A disabled component doesn't receive `FixedUpdate`, `Update` and `LateUpdate`. Its coroutines keep running, and
    /// `OnApplicationPause` and `OnApplicationQuit` are still called.
    void SetEnabled(bool enabled);
    bool Enabled() const { return mEnabled; }
    bool IsActiveAndEnabled() const;

    /// Starts a coroutine and runs it until its first `co_await`. If the scene object is inactive, does nothing and
    /// returns an empty handle.
    RoutineHandle StartCoroutine(Routine routine);
    void StopCoroutine(const RoutineHandle& routine);
    void StopAllCoroutines();

    /// Calls a method listed in `METHODS` after the given time in scaled seconds. The call happens after all `Update`
    /// callbacks, in the next frame at the earliest. Disabling the component or its object doesn't prevent it.
    void Invoke(std::string_view method, float seconds);
    /// Cancels the pending calls to `method`, or all pending calls if `method` is empty.
    void CancelInvoke(std::string_view method = {});
    bool IsInvoking(std::string_view method = {}) const;
    /// Calls the method with this name. Returns false if the class has no such method. The macro `METHODS` overrides
    /// this function.
    virtual bool CallMethod(std::string_view, const MethodArgument&) { return false; }

    /// Called after stored fields were written directly, without their setters, for example by an animation clip.
    virtual void OnFieldsWritten() {}

protected:
    Component() = default;

    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    virtual void FixedUpdate() {}
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnApplicationPause(bool) {}
    virtual void OnApplicationQuit() {}

    /// Called each time the camera on the same object renders.
    virtual void OnPreCull() {}
    virtual void OnPreRender() {}
    virtual void OnPostRender() {}
    /// Called in each frame for each camera that sees the renderer on the same object.
    virtual void OnWillRenderObject() {}
    /// Called when any camera sees the renderer on the same object, after no camera did.
    virtual void OnBecameVisible() {}
    /// Called when no camera sees the renderer on the same object any more.
    virtual void OnBecameInvisible() {}

private:
    friend class SceneObject;
    friend class FrameLoop;
    friend struct RenderLoop;
    friend struct RoutineState;

    /// Calls `OnEnable` or `OnDisable` if `IsActiveAndEnabled` has changed.
    void UpdateRunning();

    SceneObject* mObject = nullptr;
    /// The most recently started routine. Each routine links to the one started before it.
    RoutineState* mRoutines = nullptr;
    int32_t mInstanceId = NextInstanceId();
    bool mEnabled = true;
    /// Whether `Awake` has been called. False again once the component is being destroyed.
    bool mAwake = false;
    /// Whether `OnEnable` has been called, but not yet `OnDisable`.
    bool mRunning = false;
    /// Whether `Start` has been called.
    bool mStarted = false;
    /// Whether the component is in `SceneState::waitForStart`.
    bool mWaitsForStart = false;
    /// For each `FramePhase`, whether the class has no callback for it.
    bool mSkipsPhase[3] = {};
};

template <class T>
std::unique_ptr<Component> Component::Make() {
    std::unique_ptr<Component> component = std::make_unique<T>();

    // To save time, the frame loop skips the callbacks that `T` only inherits from this class. To find out which they
    // are, look at the type of their address: an inherited `&T::Update` is a pointer to a member of `Component`. If a
    // class overrides `Update`, the address is a pointer to a member of that class, or it can't be taken here because
    // the override isn't public. In both cases, `requires` is false.
    using Inherited = void (Component::*)();
    constexpr bool kInheritsFixedUpdate = requires { requires std::is_same_v<decltype(&T::FixedUpdate), Inherited>; };
    constexpr bool kInheritsUpdate = requires { requires std::is_same_v<decltype(&T::Update), Inherited>; };
    constexpr bool kInheritsLateUpdate = requires { requires std::is_same_v<decltype(&T::LateUpdate), Inherited>; };
    component->mSkipsPhase[int(FramePhase::Fixed)] = kInheritsFixedUpdate;
    component->mSkipsPhase[int(FramePhase::Frame)] = kInheritsUpdate;
    component->mSkipsPhase[int(FramePhase::Late)] = kInheritsLateUpdate;
    return component;
}

}  // namespace Quillory
