#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Leads to the entity that this one belongs to. No world lists it yet.
class OwnerComponent final : public IComponent {
public:
    EntityRef Father;
};

}  // namespace Quillory
