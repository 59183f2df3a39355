#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

/// Counts the attacks towards a combo.
class WeaponContinueHitComponent final : public IComponent {
public:
    void Recover() { NotBuiltYet("WeaponContinueHitComponent::Recover"); }
};

}  // namespace Quillory
