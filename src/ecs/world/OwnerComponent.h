#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Stores the entity that this one belongs to. No world lists this component yet.
class OwnerComponent final : public IComponent {
public:
    EntityRef Father;
};

}  // namespace Quillory
