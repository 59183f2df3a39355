#include "ecs/world/WorldModule.h"

#include "ecs/world/BattleTurns.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

WorldConfig::WorldConfig() {
    name = "World";
    components = {ID_COMPONENT_KIND, GAME_COMPONENTS(COMPONENT_KIND)};
    systems = {GAME_SYSTEMS(SYSTEM_KIND, SYSTEM_KIND)};
    initComponentIndices = {IndexOf<IdComponent>, IndexOf<EntitySurvivalComponent>};
    singleComponentIndices = {19, 20, 18, 6,  27, 109, 45, 46, 47, 48, 49, 51, 52, 53, 54,  55,  38, 44, 56,
                              57, 28, 58, 64, 65, 85,  86, 83, 87, 24, 96, 98, 99, 101, 102, 91, 100, 114};
}

GameEntity& WorldContext::CreateEntityFast(std::span<const int> indices, int entityIndex) {
    GameEntity& entity = CreateEntityNoComponent();
    entity.AddComponentFast(indices, entityIndex);
    return entity;
}

GameEntity& WorldModule::CreateEntityFast(uint64_t id, std::span<const int> indices) {
    if (GameEntity* found = FindEntity(id)) return *found;
    GameEntity& entity = context().CreateEntityFast(indices, static_cast<int>(id));
    Map(id, entity);
    return entity;
}

bool WorldModule::OnEntityWillBeDestroyed(Entity& entity) {
    // Running actions still read the components.
    TellTurn(static_cast<GameEntity&>(entity), std::array{IndexOf<ActionV2Component>}, &IBattleTurns::OnEntityDestroy);
    return Module::OnEntityWillBeDestroyed(entity);
}

void WorldModule::PreWarmComponentsPool(std::span<const int> indices, int maxCount) {
    for (const int index : indices) context().PreWarmComponentsPool(index, maxCount);
}

}  // namespace Quillory
