#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The scope of an actor's weapon.
class WeaponZoomComponent final : public IComponent {
public:
    /// The zoom action was started and not stopped.
    bool isZooming = false;
};

}  // namespace Quillory
