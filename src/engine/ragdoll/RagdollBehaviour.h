#pragma once

#include "engine/ragdoll/Ragdoll.h"

namespace Quillory {

/// What happens when a behaviour raises an event: the ragdoll switches to another behaviour, plays an animation, or
/// both.
struct RagdollEvent {
    /// Name of the behaviour to switch to, as returned by its `GetTypeSpring`. If empty, the behaviour doesn't change.
    std::string switchToBehaviour;
    /// Name of the animator state to fade to. If empty, the animation doesn't change.
    std::string animatorState;
    float crossFade = 0.2f;
    int layer = 0;

    FIELDS(RagdollEvent, switchToBehaviour, animatorState, crossFade, layer)

    void Trigger(Ragdoll& ragdoll) const;
};

/// Base class of components that control how closely a ragdoll follows the animation. Only one behaviour is enabled at
/// a time, and only that one receives callbacks.
class RagdollBehaviour : public Component {
public:
    /// Returns the name of the behaviour, for use in `RagdollEvent::switchToBehaviour`.
    virtual std::string_view GetTypeSpring() const = 0;

    /// Returns the nearest ragdoll. Searches this object and its descendants, then each ancestor and its descendants.
    Ragdoll* Controller();
    /// Enables this behaviour, and disables the others of the same ragdoll.
    void Activate();

    /// If true, the ragdoll is active regardless of its mode.
    bool forceActive = false;

protected:
    virtual void OnActivate() {}
    virtual void OnDeactivate() {}
    /// Called when the ragdoll is enabled again.
    virtual void OnReactivate() {}
    /// Called before the physics step.
    virtual void OnFixedUpdate(float /*seconds*/) {}
    /// Called in every frame, while the bones are in the animated pose.
    virtual void OnLateUpdate(float /*seconds*/) {}
    virtual void OnKill() {}
    virtual void OnResurrect() {}
    virtual void OnMuscleReconnected(Muscle&) {}

    void OnEnable() override { Controller(); }
    void OnDisable() override { OnDeactivate(); }

private:
    friend class Ragdoll;

    Ref<Ragdoll> mController;
};

}  // namespace Quillory
