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

    /// Creates an entity with exactly these components. Raises the same events as `Entity::AddComponentFast`.
    GameEntity& CreateEntityFast(std::span<const int> indices, int entityIndex);
};

/// The world in which a battle runs.
class WorldModule final : public Module<GameEntity, WorldContext, WorldConfig> {
public:
    /// Returns the entity with this ID. If it doesn't exist, creates it with exactly these components.
    /// `Entity::Index()` returns 0 unless the components include `IdComponent`.
    GameEntity& CreateEntityFast(uint64_t id, std::span<const int> indices);
    void PreWarmComponentsPool(std::span<const int> indices, int maxCount);

protected:
    bool OnEntityWillBeDestroyed(Entity& entity) override;
};

}  // namespace Quillory
