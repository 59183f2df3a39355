#pragma once

#include "ecs/framework/Entity.h"
#include "ecs/world/GameComponents.h"
#include "engine/base/Ref.h"

namespace Quillory {

/// An actor, bullet, item or monster of a battle, or the one that carries the scene-wide components. Reads its
/// components as `entity.transformComponent()`, none where it has none; include the header of what you read.
class GameEntity final : public Entity {
public:
    GAME_COMPONENTS(COMPONENT_ACCESSOR)

    bool isLocalPlayer() const { return HasComponent<InputComponent>(); }
    bool isAI() const;
    bool CanbeHurt() const;

    /// Adds what an actor of that `EActorType` consists of. Components that the entity already has stay.
    void AddComponentByActorType(int actorType);
};

/// A kept reference to an entity: false once that entity is destroyed, also when its object serves another one.
using EntityRef = Ref<GameEntity>;

}  // namespace Quillory
