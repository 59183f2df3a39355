#include "battle/crowd/MassAgent.h"

#include "battle/PVE2GamePlayConstant.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

void MassAgent::OnInit(float speed) {
    // `Crowd::Steer` changes the distance, so restore the value that was set in the template.
    if (!mTemplateStopDistance) mTemplateStopDistance = StopDistance;
    StopDistance = *mTemplateStopDistance;
    Speed = speed;

    // 0 means that the template doesn't set the value.
    constexpr float kDefaultDamage = 10, kDefaultDamageInterval = 0.5f;
    if (damage == 0) damage = kDefaultDamage;
    if (damageInterval == 0) damageInterval = kDefaultDamageInterval;

    lastDamageTime = 0;
    Destination = Velocity = {};
    Location = {};
    _Paused = false;
}

const Vector3& MassAgent::Position() const {
    return GetTransform().Position();
}

void MassAgent::Stop() {
    _Paused = true;
    Velocity = {};
}

bool MassAgent::SetDestination(const Vector3& point) {
    Destination = point;
    return true;
}

MassAgentData MassAgent::GetData(const Vector3& playerPos) const {
    // Per second: in a fixed step of 1/15 s, the velocity changes by 8/15 of the difference to the wanted velocity.
    constexpr float kAcceleration = 8;
    return {.Destination = Destination,
            .Speed = Speed,
            .TurnSpeed = TurnSpeed,
            .Radius = Radius,
            .Height = Height,
            .StopDistance = StopDistance,
            // Monsters far away from the player don't avoid each other.
            .Avoid = Distance(playerPos, Position()) <= PVE2GamePlayConstant::Get().LocalAvoidanceStartDistance,
            .Acceleration = kAcceleration,
            .damage = damage,
            .damageInterval = damageInterval,
            .lastDamageTime = lastDamageTime};
}

REGISTER_COMPONENT(MassAgent)

}  // namespace Quillory
