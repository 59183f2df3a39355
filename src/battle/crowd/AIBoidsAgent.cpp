/*
 * Moves one agent in the x-z plane. Setting a destination snaps it to the navigation mesh,
 * unpauses the agent and derives its flock number, and `GetData` copies that state for `BoidsJob`.
 * `ApplyImpulse` turns a force into a new `Velocity` and passes it on to the entity's velocity
 * component, whereas `OffsetPosition` moves the transform directly.
 */
#include "battle/crowd/AIBoidsAgent.h"

#include "battle/movement/VelocityComponent.h"
#include "engine/math/Numbers.h"
#include "engine/navigation/Navigation.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

/// Returns the number of the flock to which all agents with this destination belong. It is a simple hash of the
/// destination in whole metres, so different destinations can have the same number.
static int32_t FlockWithDestination(Vector2 destination) {
    const auto x = static_cast<uint32_t>(ToInt(destination.x)), z = static_cast<uint32_t>(ToInt(destination.y));
    // A number of 32 bits can be shifted by up to 31 bits.
    const uint32_t shift = (z + 16) & 31;
    // For example, x = 3 and z = 5 give a shift of 21 and the number 3 << 21 = 6291456. With x =
    // 0, the number is 0 for every z.
    return static_cast<int32_t>(x << shift);
}

Vector2 AIBoidsAgent::Position() const {
    return {GetTransform().Position().x, GetTransform().Position().z};
}

AIBoidsAgentJobData AIBoidsAgent::GetData(int32_t index) const {
    return {.Index = index,
            .Position = Position(),
            .MaxForce = MaxForce,
            .MaxSpeed = MaxSpeed,
            .Radius = Radius,
            .SeperationGroup = SeperationGroup,
            .Velocity = Velocity,
            .Destination = _Destination,
            .Pushable = Pushable,
            .Paused = _Paused,
            .FlockingGroup = _FlockingGroup};
}

void AIBoidsAgent::SetSpeedForce(float speed, float force) {
    MaxSpeed = speed;
    MaxForce = force;
}

bool AIBoidsAgent::IsInFront(const AIBoidsAgent& other) const {
    constexpr float kCosineOf135Degrees = -0.70710677f;
    return Dot((other.Position() - Position()).Normalized(), Velocity.Normalized()) >= kCosineOf135Degrees;
}

// Keeps the destination and the flock, so that `Resume` continues towards the same point.
void AIBoidsAgent::Stop() {
    _Paused = true;
    Velocity = {};
}

bool AIBoidsAgent::SetDestination(const Vector3& point) {
    constexpr float kMaxDistanceToMesh = 2;
    const NavLocation found = Navigation::SamplePosition(point, kMaxDistanceToMesh);
    // Nothing has changed yet, so a failed call leaves the agent with its old destination and
    // pause state.
    if (!found) return false;
    _Paused = false;
    _Destination = {found.position.x, found.position.z};
    _FlockingGroup = FlockWithDestination(_Destination);
    return true;
}

void AIBoidsAgent::OffsetPosition(Vector2 offset) {
    constexpr float kMaxDistanceToMesh = 2, kMaxOffset = 0.2f;
    const Vector3 position = GetTransform().Position();
    const NavLocation from = Navigation::SamplePosition(position, kMaxDistanceToMesh);
    const NavLocation to = Navigation::SamplePosition(position + Vector3{offset.x, 0, offset.y}, kMaxDistanceToMesh);
    // The distance is measured between the two points on the mesh, so a small offset that snaps to
    // a distant part of the mesh is ignored, too.
    if (from && to && Distance(from.position, to.position) < kMaxOffset) GetTransform().SetPosition(to.position);
}

void AIBoidsAgent::ApplyImpulse(const GameEntity& entity, Vector2 impulse) {
    constexpr float kMaxFrameTime = 0.15f, kMinSpeed = 0.1f;
    if (Time::DeltaTime() > kMaxFrameTime) return;
    // `impulse` acts as a force: if `MaxForce` is 1, (3, 4) becomes (0.6, 0.8), and a frame of 0.1
    // s adds (0.06, 0.08) to the velocity.
    if (impulse.Length() > MaxForce) impulse = impulse.Normalized() * MaxForce;
    Velocity += impulse * Time::DeltaTime();

    const float speed = Velocity.Length();
    if (speed < kMinSpeed) Velocity = {};
    else if (speed > MaxSpeed) Velocity *= MaxSpeed / speed;
    if (auto* velocity = entity.velocityComponent()) velocity->SetBase_velocity({Velocity.x, 0, Velocity.y});
}

REGISTER_COMPONENT(AIBoidsAgent)

}  // namespace Quillory
