#include "engine/ragdoll/PuppetBehaviour.h"

#include "engine/math/Numbers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Layers.h"

namespace Quillory {

void PuppetBehaviour::SetState(PuppetState state) {
    Ragdoll* ragdoll = Controller();
    if (!ragdoll || !ragdoll->IsValid()) return;

    const bool isStanding = state == PuppetState::Puppet;
    for (Muscle& muscle : ragdoll->Muscles()) {
        // The pin pulls a body to its animated position, but not while the character is on the ground. In the state
        // `GetUp`, `OnFixedUpdate` then increases the multiplier step by step.
        muscle.pinWeightMlp = isStanding ? 1 : 0;
        // The muscle bends the joint as in the animation. On the ground, it is weaker. The muscles of a dead ragdoll
        // already lose their strength, so leave their multiplier at 1.
        muscle.muscleWeightMlp = isStanding || !ragdoll->IsAlive() ? 1 : unpinnedMuscleWeight;
        muscle.mappingWeightMlp = muscle.maxForceMlp = muscle.muscleDamperMlp = 1;
    }
    mSeconds = 0;

    // Only a living ragdoll raises events, and only if the state has changed.
    const bool hasChanged = std::exchange(mState, state) != state;
    if (!hasChanged || !ragdoll->IsAlive()) return;
    switch (state) {
        case PuppetState::Puppet: onRegainBalance.Trigger(*ragdoll); break;
        case PuppetState::Unpinned: onLoseBalance.Trigger(*ragdoll); break;
        case PuppetState::GetUp:
            // The event starts the animation for getting up, which must begin where the bodies lie.
            MoveTargetToBodies(*ragdoll);
            onGetUp.Trigger(*ragdoll);
            break;
    }
}

void PuppetBehaviour::OnActivate() {
    Ragdoll& ragdoll = *Controller();
    if (!ragdoll.IsValid()) return;
    const bool down = !ragdoll.IsAlive() || ragdoll.Muscles()[0].pinWeightMlp <= 0;
    SetState(down ? PuppetState::Unpinned : PuppetState::Puppet);
}

bool PuppetBehaviour::LostBalance(Ragdoll& ragdoll) const {
    const std::span<const Muscle> muscles = ragdoll.Muscles();
    for (size_t i = 0; i < muscles.size(); ++i) {
        // Bodies that are pulled to their animated position at full strength don't count.
        const bool isPinWeakened = ragdoll.PinWeightOf(muscles[i]) < 1;
        if (isPinWeakened && Distance(muscles[i].body->Position(), ragdoll.GoalOf(i)) > knockOutDistance) return true;
    }
    // The character also falls if nothing pulls its hips (the first muscle) to their animated position.
    return muscles[0].pinWeightMlp <= 0;
}

void PuppetBehaviour::MoveTargetToBodies(Ragdoll& ragdoll) {
    // Move the character by the distance between the body of its hips (the first muscle) and their animated position.
    Transform& root = *ragdoll.TargetRoot();
    const Vector3 hips = ragdoll.Muscles()[0].body->Position();
    Vector3 position = root.Position() + hips - ragdoll.GoalOf(0);

    // Put the character on the ground below the hips. The hits are sorted by distance, so the first collider that is
    // solid and immovable is the ground.
    constexpr float kMaxGroundDistance = 3;
    RaycastHit hits[8];
    const int count = Physics::RaycastNonAlloc(hips, Vector3::Down(), hits, kMaxGroundDistance, {Layers::Scenery()});
    const auto* ground = std::find_if(hits, hits + count, [](const RaycastHit& hit) {
        return !hit.collider->IsTrigger() && !hit.collider->AttachedRigidbody();
    });
    const bool hasGround = ground != hits + count;
    position.y = hasGround ? ground->point.y : hips.y;
    root.SetPosition(position);
}

// Called in each physics step. Lets the ragdoll fall when it loses its balance, and get up again later.
void PuppetBehaviour::OnFixedUpdate(float seconds) {
    Ragdoll& ragdoll = *Controller();
    if (!ragdoll.IsAlive()) return;
    // While the bodies aren't simulated, the ragdoll can't fall.
    if (!ragdoll.IsActive()) return SetState(PuppetState::Puppet);
    mSeconds += seconds;
    switch (mState) {
        case PuppetState::Puppet:
            if (LostBalance(ragdoll)) return SetState(PuppetState::Unpinned);
            // Recover from earlier hits.
            for (Muscle& muscle : ragdoll.Muscles())
                muscle.pinWeightMlp = Clamp01(muscle.pinWeightMlp + regainPinSpeed * seconds);
            return;
        case PuppetState::Unpinned: {
            const bool hasWaited = mSeconds >= getUpDelay;
            if (!canGetUp || !hasWaited) return;
            const bool liesStill = ragdoll.Muscles()[0].body->Velocity().Length() < maxGetUpVelocity;
            if (liesStill) SetState(PuppetState::GetUp);
            return;
        }
        case PuppetState::GetUp:
            // The negated comparison also ends this state if `getUpTime` is NaN.
            if (!(mSeconds < getUpTime)) return SetState(PuppetState::Puppet);
            // Gradually give the muscles their full strength back.
            for (Muscle& muscle : ragdoll.Muscles()) {
                muscle.pinWeightMlp = mSeconds / getUpTime;
                muscle.muscleWeightMlp = Lerp(unpinnedMuscleWeight, 1, mSeconds / getUpTime);
            }
    }
}

REGISTER_COMPONENT(PuppetBehaviour)

}  // namespace Quillory
