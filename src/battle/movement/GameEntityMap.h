#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Attached to an entity's model. Maps the model's colliders to the entity.
class GameEntityMap final : public Component {
public:
    /// The model's entity. Null if none was set or it was destroyed.
    GameEntity* entity() const { return mEntity.Get(); }
    uint64_t entityIndex() const { return mEntityIndex; }
    void SetEntity(GameEntity* entity);
    /// Draws flat red boxes at the feet and head of the entity's agent, for debugging.
    void DrawDebug() const;

private:
    EntityRef mEntity;
    uint64_t mEntityIndex = 0;
};

}  // namespace Quillory
