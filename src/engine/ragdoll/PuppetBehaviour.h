#pragma once

#include "engine/ragdoll/RagdollBehaviour.h"

namespace Quillory {

enum class PuppetState { Puppet, Unpinned, GetUp };

/// The usual behaviour: pins that a hit has loosened tighten again; it falls when its root is unpinned or a loose bone
/// is dragged too far, lies, and gets up if it may.
class PuppetBehaviour final : public RagdollBehaviour {
public:
    static constexpr std::string_view kName = "BehaviourPuppet";

    /// Of a pin multiplier, in a second.
    float regainPinSpeed = 1;
    /// In metres from the animated place.
    float knockOutDistance = 1;
    /// The multiplier of the muscles while it is down.
    float unpinnedMuscleWeight = 0.1f;
    bool canGetUp = true;
    /// It gets up after so many seconds down, once its root is slower than so many metres a second.
    float getUpDelay = 1;
    float maxGetUpVelocity = 0.3f;
    /// In seconds until it is pinned again.
    float getUpTime = 1;
    RagdollEvent onLoseBalance, onGetUp, onRegainBalance;

    FIELDS(PuppetBehaviour, regainPinSpeed, knockOutDistance, unpinnedMuscleWeight, canGetUp, getUpDelay,
           maxGetUpVelocity, getUpTime, onLoseBalance, onGetUp, onRegainBalance)

    std::string_view GetTypeSpring() const override { return kName; }
    PuppetState State() const { return mState; }
    /// `Puppet` also makes all multipliers of the muscles 1.
    void SetState(PuppetState state);

protected:
    void OnActivate() override;
    void OnKill() override { SetState(PuppetState::Unpinned); }
    void OnFixedUpdate(float seconds) override;

private:
    bool LostBalance(Ragdoll& ragdoll) const;
    /// Brings the target to where the bodies lie.
    static void FetchTarget(Ragdoll& ragdoll);

    PuppetState mState = PuppetState::Puppet;
    float mSeconds = 0;
};

}  // namespace Quillory
