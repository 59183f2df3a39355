#pragma once

#include "ecs/framework/Entity.h"
#include "ecs/world/GameComponents.h"
#include "engine/base/Ref.h"

namespace Quillory {

/// An actor, monster, bullet or item in a battle, or the single entity, which holds the data of the whole scene.
/// Accessors such as `entity.transformComponent()` return null if the entity doesn't have the component. To call one,
/// include the component's header.
class GameEntity final : public Entity {
public:
    GAME_COMPONENTS(COMPONENT_ACCESSOR)

    bool isLocalPlayer() const { return HasComponent<InputComponent>(); }
    bool isAI() const;
    bool CanbeHurt() const;

    /// Adds the components that actors of this `EActorType` start with. Existing components are kept.
    void AddComponentByActorType(int actorType);
};

/// Use this type to store a reference to an entity. The reference becomes null when the entity is destroyed, and stays
/// null if the `GameEntity` object is reused for another entity.
using EntityRef = Ref<GameEntity>;

}  // namespace Quillory
