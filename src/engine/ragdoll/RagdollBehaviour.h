#pragma once

#include "engine/ragdoll/Ragdoll.h"

namespace Quillory {

/// The effects of a behaviour's event: switching to another behaviour, playing an animation, or both. Set in the
/// template.
struct RagdollEvent {
    /// The `GetTypeSpring` of the behaviour to switch to; empty for none.
    std::string switchToBehaviour;
    /// The state that the target's animator fades to; empty for none.
    std::string animatorState;
    float crossFade = 0.2f;
    int layer = 0;

    FIELDS(RagdollEvent, switchToBehaviour, animatorState, crossFade, layer)

    void Trigger(Ragdoll& ragdoll) const;
};

/// Controls the weights of a ragdoll. Only one behaviour is enabled at a time, and only that one is called.
class RagdollBehaviour : public Component {
public:
    /// The name by which events refer to this behaviour.
    virtual std::string_view GetTypeSpring() const = 0;

    /// Searches from this object upwards, and returns the ragdoll on or below the first object that has one.
    Ragdoll* Controller();
    /// Enables this behaviour, and disables the others of the same ragdoll.
    void Activate();

    /// While this is set, the ragdoll is active, whatever its mode.
    bool forceActive = false;

protected:
    virtual void OnActivate() {}
    virtual void OnDeactivate() {}
    /// Called when the ragdoll is enabled again.
    virtual void OnReactivate() {}
    /// Called before the physics step.
    virtual void OnFixedUpdate(float /*seconds*/) {}
    /// Called after the animation, while the bones are in the animated pose.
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
