#include "engine/ragdoll/RagdollBehaviour.h"

#include "engine/animation/Animator.h"
#include "engine/base/Debug.h"

namespace Quillory {

void RagdollEvent::Trigger(Ragdoll& ragdoll) const {
    if (Animator* animator = ragdoll.TargetAnimator(); animator && !animatorState.empty()) {
        animator->CrossFade(animatorState, crossFade, layer);
    }
    if (switchToBehaviour.empty()) return;
    // `GetTypeSpring` returns the name of a behaviour.
    for (const auto& behaviour : ragdoll.Behaviours()) {
        if (behaviour && behaviour->GetTypeSpring() == switchToBehaviour) return behaviour->Activate();
    }
    Debug::LogError("The ragdoll {0} has no behaviour {1}", ragdoll.Object().Name(), switchToBehaviour);
}

Ragdoll* RagdollBehaviour::Controller() {
    // Search the first time, or if the ragdoll was destroyed. The ragdoll also needs to know its behaviours.
    for (const Transform* transform = &GetTransform(); transform && !mController; transform = transform->Parent()) {
        mController = transform->Object().GetComponentInChildren<Ragdoll>(/*withInactive=*/true);
        if (mController) mController->mBehaviours.push_back(this);
    }
    return mController.Get();
}

void RagdollBehaviour::Activate() {
    if (!Controller()) return Debug::LogError("The behaviour on {0} has no ragdoll", Object().Name());
    // Enabling and disabling components calls their `OnEnable` and `OnDisable`, which may change the list of
    // behaviours, or destroy the ragdoll or this behaviour. So iterate over a copy, and check afterwards whether both
    // still exist. Until the end of the frame, it is safe to call functions of a destroyed component.
    for (const auto& other : std::vector(mController->Behaviours())) {
        if (other && other != this) other->SetEnabled(false);
    }
    Object().SetActive(true);
    SetEnabled(true);
    if (Alive() && mController) OnActivate();
    if (mController) mController->ApplyMode();
}

}  // namespace Quillory
