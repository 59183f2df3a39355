#include "battle/movement/GameEntityMap.h"

#include "battle/movement/TransformComponent.h"
#include "engine/render/DebugDraw.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void GameEntityMap::SetEntity(GameEntity* entity) {
    mEntity = entity;
    mEntityIndex = entity ? entity->Index() : 0;
}

void GameEntityMap::DrawDebug() const {
    const TransformComponent* transform = mEntity ? mEntity->transformComponent() : nullptr;
    if (!transform) return;
    const MassAgentData& agent = transform->agentJobData;
    for (const float height : {0.0f, agent.Height}) {
        DebugDraw::Box(
            {transform->GetPosition() + Vector3::Up() * height, Vector3(agent.Radius, 0.1f, agent.Radius) / 2}, {},
            {1, 0, 0, 1});
    }
}

REGISTER_COMPONENT(GameEntityMap)

}  // namespace Quillory
