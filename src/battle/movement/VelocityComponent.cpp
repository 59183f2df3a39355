#include "battle/movement/VelocityComponent.h"

#include "battle/SyncRounding.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void VelocityComponent::SetBase_velocity(const Vector3& direction) {
    SetPart(_base_velocity, GameCoreUtil::RoundOffFoward(direction));
}

void VelocityComponent::SetPart(Vector3& part, const Vector3& value) {
    part = value;
    MathVelocity();
}

void VelocityComponent::MathVelocity() {
    const Vector3 steered = Scale(_multiply_velocity + _skill_velocity, _base_velocity);
    _velocity = GameCoreUtil::RoundOffVelocity(_add_velocity + steered);
}

void VelocityComponent::AddBackEffect() {
    NotBuiltYet("VelocityComponent::AddBackEffect");
}

void VelocityComponent::RemoveBackEffect() {
    backEffect = nullptr;
}

REGISTER_ENTITY_COMPONENT(VelocityComponent)

}  // namespace Quillory
