#pragma once

#include "engine/ragdoll/RagdollBehaviour.h"

namespace Quillory {

enum class PuppetState { Puppet, Unpinned, GetUp };

/// The default behaviour of a ragdoll. A hit weakens the force that pulls the bodies towards their animated positions
/// (`Muscle::pinWeightMlp`). The force then recovers. The ragdoll falls if the `pinWeightMlp` of its first muscle drops
/// to 0, or if a body is too far from its animated position (see `knockOutDistance`). It then lies on the ground until
/// it can get up.
class PuppetBehaviour final : public RagdollBehaviour {
public:
    static constexpr std::string_view kName = "BehaviourPuppet";

    /// How much the `pinWeightMlp` of each muscle recovers per second.
    float regainPinSpeed = 1;
    /// The ragdoll falls if a body is farther than this from its animated position, in metres. Ignores bodies that are
    /// pulled there at full strength.
    float knockOutDistance = 1;
    /// Multiplier for the strength of the muscles while the ragdoll is on the ground.
    float unpinnedMuscleWeight = 0.1f;
    bool canGetUp = true;
    /// Minimum time that the ragdoll stays on the ground, in seconds.
    float getUpDelay = 1;
    /// The ragdoll doesn't get up until its first body, usually the hips, is slower than this, in metres per second.
    float maxGetUpVelocity = 0.3f;
    /// Seconds that the ragdoll takes to get up. In this time, the bodies return to their animated positions.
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
    /// Seconds since the last call of `SetState`.
    float mSeconds = 0;
};

}  // namespace Quillory
