#include "battle/crowd/Facing.h"

#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/crowd/MassAgent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/facing/ForwardComponent.h"

namespace Quillory {

static Vector3 HorizontalDirection(const Vector3& source, const Vector3& target) {
    return Vector3{target.x - source.x, 0, target.z - source.z}.Normalized();
}

void PVE2GamePlayUtils::Face2Position(GameEntity& entity, const Vector3& source, const Vector3& target) {
    const Vector3 direction = HorizontalDirection(source, target);
    auto* facing = entity.forwardComponent();
    if (facing && direction != Vector3()) facing->SetEulerAngle(Quaternion::LookRotation(direction).EulerAngles());
}

void PVE2GamePlayUtils::Face2PositionNow(GameEntity& entity, const Vector3& source, const Vector3& target) {
    const Vector3 direction = HorizontalDirection(source, target);
    if (direction == Vector3()) return;
    // This only sets the direction in which the entity faces. Its models would follow in the next frame, so turn them
    // now.
    Face2Position(entity, source, target);
    if (auto* visual = entity.renderTransformComponent()) visual->SetForward(direction);
    if (auto* transform = entity.transformComponent()) transform->SetForward(direction);

    // A monster of the crowd also starts walking in this direction.
    MassAgent* agent = Crowd::AgentOf(entity);
    auto* velocity = entity.velocityComponent();
    if (!agent || !velocity) return;
    agent->Velocity = direction * agent->Speed;
    velocity->SetBase_velocity(agent->Velocity);
}

}  // namespace Quillory
