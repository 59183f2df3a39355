#pragma once

#include "engine/ragdoll/PuppetBehaviour.h"

namespace Quillory {

/// Lists the bodies of a ragdoll that react to hits. Attached to the same object as the ragdoll.
class PuppetBoneFinder final : public Component {
public:
    std::vector<Ref<Rigidbody>> rigidbodies;
    FIELDS(PuppetBoneFinder, rigidbodies)
};

namespace RagdollUtility {

inline constexpr std::string_view BehaviourName_Puppet = PuppetBehaviour::kName, BehaviourName_Falling = "Falling";

/// Resets a ragdoll from the pool: revives it at this position, and stops all its routines and tweens.
void SetUpRagdollFromPool(SceneObject& instance, Animator& animator, PuppetBehaviour& puppet, Ragdoll& controller,
                          const Vector3& position, const Quaternion& rotation);
/// Activates a behaviour. `name` is `BehaviourName_Puppet` or `BehaviourName_Falling`.
void SwitchBehaviour(Ragdoll& controller, std::string_view name);

}  // namespace RagdollUtility
}  // namespace Quillory
