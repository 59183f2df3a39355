#pragma once

#include "engine/base/InstanceId.h"
#include "engine/base/Ref.h"
#include "engine/scene/Methods.h"
#include "engine/scene/Routine.h"

namespace Quillory {

class SceneObject;
class Transform;

/// The callbacks that a frame makes, in their order.
enum class FramePhase { Fixed, Frame, Late };

/// A part of a scene object. The constructor and `Awake` run inside `AddComponent`; `Start` comes with the next frame,
/// ahead of the first frame callback. An error that leaves a callback is logged, and the frame goes on.
class Component : public Tracked {
public:
    Component(const Component&) = delete;
    virtual ~Component() = default;

    SceneObject& Object() const { return *mObject; }
    Transform& GetTransform() const;
    template <class T>
    T* GetComponent() const;
    /// Rises with the order of creation.
    int32_t InstanceId() const { return mInstanceId; }

    /// The component without an object, which `SceneObject::AddComponent` gives it. Only the frame callbacks that its
    /// class overrides are called.
    template <class T>
    static std::unique_ptr<Component> Make();

    /// Switches the fixed, frame and late callbacks; routines go on, and pause and quit are still told.
    void SetEnabled(bool enabled);
    bool Enabled() const { return mEnabled; }
    bool IsActiveAndEnabled() const;

    /// Runs the first step at once. Gives no handle while the scene object is inactive.
    RoutineHandle StartCoroutine(Routine routine);
    void StopCoroutine(const RoutineHandle& routine);
    void StopAllCoroutines();

    /// Calls a method of `METHODS` after so many scaled seconds, behind the frame callbacks and in the next frame at
    /// the earliest. Only the component's end stops it; switching it or its object off does not.
    void Invoke(std::string_view method, float seconds);
    /// Without a name, all of them.
    void CancelInvoke(std::string_view method = {});
    bool IsInvoking(std::string_view method = {}) const;
    /// False when the class names no such method. `METHODS` overrides it.
    virtual bool CallMethod(std::string_view, const MethodArgument&) { return false; }

    /// Called by whoever has written stored fields past the class's own setters, as clips do.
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

    /// On the object of a camera, around each of its pictures.
    virtual void OnPreCull() {}
    virtual void OnPreRender() {}
    virtual void OnPostRender() {}
    /// On the object of a renderer: once for each camera that sees it; the first one has begun to, the last has ceased.
    virtual void OnWillRenderObject() {}
    virtual void OnBecameVisible() {}
    virtual void OnBecameInvisible() {}

private:
    friend class SceneObject;
    friend class FrameLoop;
    friend struct RenderNotices;
    friend struct RoutineState;

    /// Tells the component when it starts or stops to be both enabled and on an active object.
    void UpdateRunning();

    SceneObject* mObject = nullptr;
    /// The last one started; it leads to the others.
    RoutineState* mRoutines = nullptr;
    int32_t mInstanceId = NextInstanceId();
    bool mEnabled = true;
    bool mAwake = false;
    bool mRunning = false;
    bool mStarted = false;
    bool mWaitsForStart = false;
    bool mSkips[3] = {};
};

template <class T>
std::unique_ptr<Component> Component::Make() {
    std::unique_ptr<Component> made = std::make_unique<T>();
    // An override is out of reach from here, or a member of another class.
    using Own = void (Component::*)();
    made->mSkips[0] = requires { requires std::is_same_v<decltype(&T::FixedUpdate), Own>; };
    made->mSkips[1] = requires { requires std::is_same_v<decltype(&T::Update), Own>; };
    made->mSkips[2] = requires { requires std::is_same_v<decltype(&T::LateUpdate), Own>; };
    return made;
}

}  // namespace Quillory
