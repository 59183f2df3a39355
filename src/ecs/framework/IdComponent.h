#pragma once

#include "ecs/framework/IComponent.h"

namespace Quillory {

/// Identifies an entity. This component has the index 0 in every world.
class IdComponent final : public IComponent {
public:
    /// Id by which `Module::FindEntity` finds the entity. In a battle, this is the actor's index.
    uint64_t Index = 0;
    /// Id of the player who controls the entity, or 0.
    int64_t Id = 0;
    /// Index of the actor that owns the entity, or 0.
    int32_t ownIndex = 0;
};

template <>
struct ComponentIndex<IdComponent> : std::integral_constant<int, 0> {};

}  // namespace Quillory
