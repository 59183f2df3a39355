#pragma once

#include "ecs/framework/IComponent.h"

namespace Quillory {

/// Who an entity is; component 0 of every world.
class IdComponent final : public IComponent {
public:
    /// The key in the module's map of ids; in a battle the actor's index.
    uint64_t Index = 0;
    int64_t Id = 0;
    /// The index of the actor to whom the entity belongs, for what belongs to one.
    int32_t ownIndex = 0;
};

template <>
struct ComponentIndex<IdComponent> : std::integral_constant<int, 0> {};

}  // namespace Quillory
