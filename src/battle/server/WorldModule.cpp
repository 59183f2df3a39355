#include "battle/server/WorldModule.h"

#include "battle/server/ActorBaseDataComponent.h"
#include "battle/server/ActorDataComponent.h"
#include "battle/server/SceneDataComponent.h"
#include "ecs/framework/WorldList.h"

namespace Quillory::LocalServer {

ActorDataComponent* ServerEntity::actorDataComponent() const {
    return GetComponent<ActorDataComponent>();
}

ActorBaseDataComponent* ServerEntity::actorBaseDataComponent() const {
    return GetComponent<ActorBaseDataComponent>();
}

/// Lists the components and systems of the local server. Each entry consists of the class's name and a function that
/// creates an instance. The components must be in the order of `GameComponents`.
WorldConfig::WorldConfig() {
    name = "ServerWorld";
    components = {ID_COMPONENT_ENTRY,
                  {"Quillory.ECS.GameServer.SceneDataComponent", &FactoryOf<IComponent, SceneDataComponent>},
                  {"Quillory.ECS.GameServer.ActorDataComponent", &FactoryOf<IComponent, ActorDataComponent>},
                  {"Quillory.ECS.GameServer.ActorBaseDataComponent", &FactoryOf<IComponent, ActorBaseDataComponent>}};
    systems = {{"Quillory.ECS.GameServer.AutoSystem", &FactoryOf<ISystem, AutoSystem>}};

    // Every new entity starts with an ID. The scene's data belongs to the single entity.
    initComponentIndices = {IndexOf<IdComponent>};
    singleComponentIndices = {IndexOf<SceneDataComponent>};
}

SceneDataComponent& WorldModule::Scene() {
    return *GetSingleEntity().GetComponent<SceneDataComponent>();
}

ServerEntity* WorldModule::FindActor(int32_t index) const {
    ServerEntity* found = FindEntity(index);
    return found && found->actorDataComponent() && found->actorBaseDataComponent() ? found : nullptr;
}

void WorldModule::RemoveActor(ServerEntity& actor) {
    Scene().RemoveServerEntity(static_cast<int32_t>(actor.Index()));
    actor.Destroy();
}

}  // namespace Quillory::LocalServer
