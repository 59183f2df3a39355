#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

/// The local player's cross-hair.
class WeaponCrossHairComponent final : public IComponent {
public:
    void ShowCrossHair() { NotBuiltYet("WeaponCrossHairComponent::ShowCrossHair"); }
    void HideCrossHair() { NotBuiltYet("WeaponCrossHairComponent::HideCrossHair"); }
};

}  // namespace Quillory
