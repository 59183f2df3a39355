#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Refers to the entity's owner. Not used yet: no world has this component in its list.
class OwnerComponent final : public IComponent {
public:
    EntityRef Father;
};

}  // namespace Quillory
