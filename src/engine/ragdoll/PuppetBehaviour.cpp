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
    for (Muscle& muscle : ragdoll->Muscles()) {
        const bool isStanding = state == PuppetState::Puppet;
        muscle.pinWeightMlp = isStanding ? 1 : 0;
        // The muscles of a dead ragdoll already lose their strength, so leave the multiplier at 1.
        muscle.muscleWeightMlp = isStanding || !ragdoll->IsAlive() ? 1 : unpinnedMuscleWeight;
        muscle.mappingWeightMlp = muscle.maxForceMlp = muscle.muscleDamperMlp = 1;
    }
    mSeconds = 0;
    if (std::exchange(mState, state) == state || !ragdoll->IsAlive()) return;
    if (state == PuppetState::GetUp) MoveTargetToBodies(*ragdoll);
    (state == PuppetState::Puppet  ? onRegainBalance
     : state == PuppetState::GetUp ? onGetUp
                                   : onLoseBalance)
        .Trigger(*ragdoll);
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
        const bool loose = ragdoll.PinWeightOf(muscles[i]) < 1;
        if (loose && Distance(muscles[i].body->Position(), ragdoll.GoalOf(i)) > knockOutDistance) return true;
    }
    return muscles[0].pinWeightMlp <= 0;
}

void PuppetBehaviour::MoveTargetToBodies(Ragdoll& ragdoll) {
    Transform& root = *ragdoll.TargetRoot();
    const Vector3 hips = ragdoll.Muscles()[0].body->Position();
    Vector3 position = root.Position() + hips - ragdoll.GoalOf(0);
    RaycastHit hits[8];
    const int count = Physics::RaycastNonAlloc(hips, Vector3::Down(), hits, 3, {Layers::Scenery()});
    const auto* ground = std::find_if(hits, hits + count, [](const RaycastHit& hit) {
        return !hit.collider->IsTrigger() && !hit.collider->AttachedRigidbody();
    });
    position.y = ground != hits + count ? ground->point.y : hips.y;
    root.SetPosition(position);
}

void PuppetBehaviour::OnFixedUpdate(float seconds) {
    Ragdoll& ragdoll = *Controller();
    if (!ragdoll.IsAlive()) return;
    if (!ragdoll.IsActive()) return SetState(PuppetState::Puppet);
    mSeconds += seconds;
    switch (mState) {
        case PuppetState::Puppet:
            if (LostBalance(ragdoll)) return SetState(PuppetState::Unpinned);
            for (Muscle& muscle : ragdoll.Muscles())
                muscle.pinWeightMlp = Clamp01(muscle.pinWeightMlp + regainPinSpeed * seconds);
            return;
        case PuppetState::Unpinned:
            if (canGetUp && mSeconds >= getUpDelay &&
                ragdoll.Muscles()[0].body->Velocity().Length() < maxGetUpVelocity) {
                SetState(PuppetState::GetUp);
            }
            return;
        case PuppetState::GetUp:
            if (!(mSeconds < getUpTime)) return SetState(PuppetState::Puppet);
            for (Muscle& muscle : ragdoll.Muscles()) {
                muscle.pinWeightMlp = mSeconds / getUpTime;
                muscle.muscleWeightMlp = Lerp(unpinnedMuscleWeight, 1, mSeconds / getUpTime);
            }
    }
}

REGISTER_COMPONENT(PuppetBehaviour)

}  // namespace Quillory
