#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

/// How hot the weapon has become.
class WeaponHeatComponent final : public IComponent {
public:
    void Reset() { NotBuiltYet("WeaponHeatComponent::Reset"); }
};

}  // namespace Quillory
