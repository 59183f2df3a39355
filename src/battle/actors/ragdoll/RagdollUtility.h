#pragma once

#include "engine/ragdoll/PuppetBehaviour.h"

namespace Quillory {

/// Beside a ragdoll: those of its bodies that hits may move.
class PuppetBoneFinder final : public Component {
public:
    std::vector<Ref<Rigidbody>> rigidbodies;
    FIELDS(PuppetBoneFinder, rigidbodies)
};

namespace RagdollUtility {

inline constexpr std::string_view BehaviourName_Puppet = PuppetBehaviour::kName, BehaviourName_Falling = "Falling";

/// Puts the ragdoll there, alive and standing, whatever its last user did.
void SetUpRagdollFromPool(SceneObject& instance, Animator& animator, PuppetBehaviour& puppet, Ragdoll& controller,
                          const Vector3& position, const Quaternion& rotation);
/// Switches to the behaviour with one of the two names.
void SwitchBehaviour(Ragdoll& controller, std::string_view name);

}  // namespace RagdollUtility
}  // namespace Quillory
