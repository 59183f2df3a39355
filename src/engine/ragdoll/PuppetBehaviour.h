#pragma once

#include "engine/ragdoll/RagdollBehaviour.h"

namespace Quillory {

enum class PuppetState { Puppet, Unpinned, GetUp };

/// The default behaviour of a ragdoll. A hit weakens the pins, which pull the bodies to the animation. The pins then
/// recover. The puppet falls if its root is unpinned, or if a bone that isn't fully pinned is dragged too far away. It
/// then lies on the ground until it can get up.
class PuppetBehaviour final : public RagdollBehaviour {
public:
    static constexpr std::string_view kName = "BehaviourPuppet";

    /// How much the `pinWeightMlp` of each muscle recovers per second.
    float regainPinSpeed = 1;
    /// Maximum distance between a body and its animated position, in metres. If a body that isn't fully pinned is
    /// farther away, the puppet falls.
    float knockOutDistance = 1;
    /// Multiplier for the strength of the muscles while the puppet is down.
    float unpinnedMuscleWeight = 0.1f;
    bool canGetUp = true;
    /// Minimum time that the puppet stays down, in seconds.
    float getUpDelay = 1;
    /// The puppet only gets up while its root is slower than this, in metres per second.
    float maxGetUpVelocity = 0.3f;
    /// Seconds from getting up until the puppet is fully pinned again.
    float getUpTime = 1;
    RagdollEvent onLoseBalance, onGetUp, onRegainBalance;

    FIELDS(PuppetBehaviour, regainPinSpeed, knockOutDistance, unpinnedMuscleWeight, canGetUp, getUpDelay,
           maxGetUpVelocity, getUpTime, onLoseBalance, onGetUp, onRegainBalance)

    std::string_view GetTypeSpring() const override { return kName; }
    PuppetState State() const { return mState; }
    /// Switches to another state. `PuppetState::Puppet` also resets all multipliers of the muscles to 1.
    void SetState(PuppetState state);

protected:
    void OnActivate() override;
    void OnKill() override { SetState(PuppetState::Unpinned); }
    void OnFixedUpdate(float seconds) override;

private:
    bool LostBalance(Ragdoll& ragdoll) const;
    /// Moves the animated character to where the bodies lie.
    static void MoveTargetToBodies(Ragdoll& ragdoll);

    PuppetState mState = PuppetState::Puppet;
    float mSeconds = 0;
};

}  // namespace Quillory
