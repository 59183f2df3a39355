#pragma once

#include "engine/base/Ref.h"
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

    /// Switches the fixed, frame and late callbacks; routines go on, and pause and quit are still told.
    void SetEnabled(bool enabled);
    bool Enabled() const { return mEnabled; }
    bool IsActiveAndEnabled() const;

    /// Runs the first step at once. Gives no handle while the scene object is inactive.
    RoutineHandle StartCoroutine(Routine routine);
    void StopCoroutine(const RoutineHandle& routine);
    void StopAllCoroutines();

protected:
    Component() = default;

    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    // A class that keeps these as they are here is not called again.
    virtual void FixedUpdate() { Skip(FramePhase::Fixed); }
    virtual void Update() { Skip(FramePhase::Frame); }
    virtual void LateUpdate() { Skip(FramePhase::Late); }
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnApplicationPause(bool) {}
    virtual void OnApplicationQuit() {}

private:
    friend class SceneObject;
    friend class FrameLoop;
    friend struct RoutineState;

    void Skip(FramePhase phase);
    /// Tells the component when it starts or stops to be both enabled and on an active object.
    void UpdateRunning();

    SceneObject* mObject = nullptr;
    /// The last one started; it leads to the others.
    RoutineState* mRoutines = nullptr;
    uint64_t mSerial = 0;
    bool mEnabled = true;
    bool mAwake = false;
    bool mRunning = false;
    bool mStarted = false;
    bool mWaitsForStart = false;
    bool mSkips[3] = {};
};

}  // namespace Quillory
