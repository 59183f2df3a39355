#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// On the model of an entity: leads from a collider back to the entity.
class GameEntityMap final : public Component {
public:
    /// The entity of the model; none when nothing was set or it is gone.
    GameEntity* entity() const { return mEntity.Get(); }
    uint64_t entityIndex() const { return mEntityIndex; }
    void SetEntity(GameEntity* entity);
    /// Draws two flat red boxes at the feet and the head of the entity's agent, for developers.
    void DrawDebug() const;

private:
    EntityRef mEntity;
    uint64_t mEntityIndex = 0;
};

}  // namespace Quillory
