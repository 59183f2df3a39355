#include "battle/crowd/AIBoidsAgent.h"

#include "battle/movement/VelocityComponent.h"
#include "engine/math/Numbers.h"
#include "engine/navigation/Navigation.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

Vector2 AIBoidsAgent::Position() const {
    return {GetTransform().Position().x, GetTransform().Position().z};
}

AIBoidsAgentJobData AIBoidsAgent::GetData(int32_t index) const {
    return {index,    Position(),   MaxForce, MaxSpeed, Radius,        SeperationGroup,
            Velocity, _Destination, Pushable, _Paused,  _FlockingGroup};
}

void AIBoidsAgent::SetSpeedForce(float speed, float force) {
    MaxSpeed = speed;
    MaxForce = force;
}

bool AIBoidsAgent::IsInFront(const AIBoidsAgent& other) const {
    return Dot((other.Position() - Position()).Normalized(), Velocity.Normalized()) >= -0.70710677f;
}

void AIBoidsAgent::Stop() {
    _Paused = true;
    Velocity = {};
}

bool AIBoidsAgent::SetDestination(const Vector3& point) {
    const NavLocation found = Navigation::SamplePosition(point, 2);
    if (!found) return false;
    _Paused = false;
    _Destination = {found.position.x, found.position.z};
    const auto x = static_cast<uint32_t>(ToInt(_Destination.x)), z = static_cast<uint32_t>(ToInt(_Destination.y));
    _FlockingGroup = static_cast<int32_t>(x << ((z + 16) & 31));
    return true;
}

void AIBoidsAgent::OffsetPosition(Vector2 offset) {
    const Vector3 position = GetTransform().Position();
    const NavLocation from = Navigation::SamplePosition(position, 2);
    const NavLocation to = Navigation::SamplePosition(position + Vector3{offset.x, 0, offset.y}, 2);
    if (from && to && Distance(from.position, to.position) < 0.2f) GetTransform().SetPosition(to.position);
}

void AIBoidsAgent::ApplyImpulse(const GameEntity& entity, Vector2 impulse) {
    if (Time::DeltaTime() > 0.15f) return;
    if (impulse.Length() > MaxForce) impulse = impulse.Normalized() * MaxForce;
    Velocity += impulse * Time::DeltaTime();
    const float speed = Velocity.Length();
    if (speed < 0.1f) Velocity = {};
    else if (speed > MaxSpeed) Velocity *= MaxSpeed / speed;
    if (auto* velocity = entity.velocityComponent()) velocity->SetBase_velocity({Velocity.x, 0, Velocity.y});
}

REGISTER_COMPONENT(AIBoidsAgent)

}  // namespace Quillory
