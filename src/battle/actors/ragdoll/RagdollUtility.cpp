/*
 * Prepares a pooled ragdoll for its next use and activates ragdoll behaviours chosen by name. In
 * the reset, leftover activity stops first, then the object and its components are enabled, and
 * only after that is the ragdoll revived and teleported.
 */
#include "battle/actors/ragdoll/RagdollUtility.h"

#include "battle/actors/ragdoll/PVEBehaviourFall.h"
#include "engine/animation/Animator.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/tween/Tween.h"

namespace Quillory {

void RagdollUtility::SetUpRagdollFromPool(SceneObject& instance, Animator& animator, PuppetBehaviour& puppet,
                                          Ragdoll& controller, const Vector3& position, const Quaternion& rotation) {
    // Routines and tweens left from the last use could otherwise go on changing the state that is
    // set below.
    controller.StopAllCoroutines();
    Tween::KillAll(instance, /*withChildren=*/true);
    instance.SetActive(true);
    instance.GetTransform().SetPositionAndRotation(position, rotation);
    animator.SetEnabled(true);
    puppet.SetEnabled(true);
    controller.SetEnabled(true);
    controller.GetTransform().SetLocalPosition({});
    controller.GetTransform().SetLocalRotation({});
    controller.Resurrect();
    puppet.SetState(PuppetState::Puppet);
    controller.Teleport(position, rotation, /*moveToTarget=*/true);
}

void RagdollUtility::SwitchBehaviour(Ragdoll& controller, std::string_view name) {
    // Loops over a copy, so an `Activate` that changes the controller's list can't invalidate the
    // iteration.
    for (const auto& behaviour : std::vector(controller.Behaviours())) {
        if ((name == BehaviourName_Puppet && dynamic_cast<PuppetBehaviour*>(behaviour.Get())) ||
            (name == BehaviourName_Falling && dynamic_cast<PVEBehaviourFall*>(behaviour.Get())))
            behaviour->Activate();
    }
}

REGISTER_COMPONENT(PuppetBoneFinder)

}  // namespace Quillory
