#include "battle/movement/VelocityComponent.h"

#include "battle/SyncRounding.h"

namespace Quillory {

void VelocityComponent::SetBase_velocity(const Vector3& direction) {
    SetPart(_base_velocity, GameCoreUtil::RoundOffVelocity(direction));
}

void VelocityComponent::SetPart(Vector3& part, const Vector3& value) {
    part = value;
    MathVelocity();
}

void VelocityComponent::MathVelocity() {
    _velocity =
        GameCoreUtil::RoundOffVelocity(_add_velocity + Scale(_multiply_velocity + _skill_velocity, _base_velocity));
}

REGISTER_ENTITY_COMPONENT(VelocityComponent)

}  // namespace Quillory
