#pragma once

#include "engine/ragdoll/Ragdoll.h"

namespace Quillory {

/// What a behaviour sets off, as a template says.
struct RagdollEvent {
    /// The `GetTypeSpring` of the behaviour that takes over; empty for none.
    std::string switchToBehaviour;
    /// The state to which the target's animator fades; empty for none.
    std::string animatorState;
    float crossFade = 0.2f;
    int layer = 0;

    FIELDS(RagdollEvent, switchToBehaviour, animatorState, crossFade, layer)

    void Trigger(Ragdoll& ragdoll) const;
};

/// Steers the weights of a ragdoll. One at a time is enabled, and only that one's hooks are called.
class RagdollBehaviour : public Component {
public:
    /// The name under which an event switches to it.
    virtual std::string_view GetTypeSpring() const = 0;

    /// The ragdoll on or below the nearest object above that has one.
    Ragdoll* Controller();
    /// Switches it on, and the ragdoll's other behaviours off.
    void Activate();

    /// The ragdoll is active while this is set, whatever its mode.
    bool forceActive = false;

protected:
    virtual void OnActivate() {}
    virtual void OnDeactivate() {}
    /// The ragdoll was switched on again.
    virtual void OnReactivate() {}
    /// Ahead of the physics step.
    virtual void OnFixedUpdate(float /*seconds*/) {}
    /// After the animation, while the bones show the animated pose.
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
