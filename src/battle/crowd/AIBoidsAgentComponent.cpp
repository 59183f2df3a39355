/*
 * Links an entity to the flocking agent and the path on its model, and destroys the matching AI
 * entity along with the component.
 */
#include "battle/crowd/AIBoidsAgentComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/crowd/AIBoidsAgent.h"
#include "battle/crowd/AIBoidsPath.h"
#include "battle/movement/TransformComponent.h"
#include "ecs/world/AIModule.h"
#include "engine/base/Debug.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

void AIBoidsAgentComponent::InitAgentComponent(GameEntity& entity) {
    const Transform* root = entity.transformComponent() ? entity.transformComponent()->GetRoot() : nullptr;
    // Without a root there is no model to search, and both references stay as they were.
    if (!root) return;
    const SceneObject& model = root->Object();
    boidsAgent = model.GetComponent<AIBoidsAgent>();
    if (!boidsAgent) Debug::LogError("[AI]Can't find AIBoidsAgent component! {0}", model.Name());
    agentPath = model.GetComponent<AIBoidsPath>();
    if (!agentPath) Debug::LogError("[AI]Can't find AIBoidsPath component! {0}", model.Name());
}

Vector2 AIBoidsAgentComponent::Destination() const {
    return boidsAgent ? boidsAgent->Destination() : Vector2();
}

void AIBoidsAgentComponent::InternalDestroy() {
    // Without a table row, `aiIndex` may just be its default of 0, which must not be looked up as
    // a real index.
    const FightGame* battle = aIInfosData ? GetFightGame() : nullptr;
    if (auto* aiEntity = battle ? battle->aIModule().FindEntity(aiIndex) : nullptr) aiEntity->Destroy();
}

REGISTER_ENTITY_COMPONENT(AIBoidsAgentComponent)

}  // namespace Quillory
