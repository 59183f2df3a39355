#include "battle/movement/facing/ForwardComponent.h"

#include "battle/ActorHelpers.h"
#include "engine/scene/Transform.h"

namespace Quillory {

Quaternion ForwardComponent::GetRotation() const {
    return Quaternion::Euler(HaveEulerContaints(EulerContaints::X) ? 0 : EulerAngle.x,
                             HaveEulerContaints(EulerContaints::Y) ? 0 : EulerAngle.y, EulerAngle.z);
}

Vector3 FacingOf(const GameEntity& actor) {
    if (const auto* facing = actor.forwardComponent())
        return Quaternion::Euler(facing->GetEulerAngle()) * Vector3::Forward();
    const Transform* root = RootOf(actor);
    return root ? root->Forward() : Vector3::Forward();
}

REGISTER_ENTITY_COMPONENT(ForwardComponent)

}  // namespace Quillory
