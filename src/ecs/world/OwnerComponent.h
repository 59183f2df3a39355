#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Refers to the entity's owner. No world lists this component yet.
class OwnerComponent final : public IComponent {
public:
    EntityRef Father;
};

}  // namespace Quillory
