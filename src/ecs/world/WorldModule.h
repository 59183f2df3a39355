#pragma once

#include "ecs/framework/Module.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// The lists of components and systems of the battle world.
struct WorldConfig : Config {
    WorldConfig();
};

class WorldContext final : public Context<GameEntity> {
public:
    using Context::Context;

    /// Makes an entity with exactly these components. The systems hear of it once, with `entityIndex`.
    GameEntity& CreateEntityFast(std::span<const int> indices, int entityIndex);
};

/// The world in which a battle runs.
class WorldModule final : public Module<GameEntity, WorldContext, WorldConfig> {
public:
    /// The entity of this id, made with exactly these components when it is first asked for. Without index 0 it does
    /// not know its id itself.
    GameEntity& CreateEntityFast(uint64_t id, std::span<const int> indices);
    void PreWarmComponentsPool(std::span<const int> indices, int maxCount);

protected:
    bool OnEntityWillBeDestroyed(Entity& entity) override;
};

}  // namespace Quillory
