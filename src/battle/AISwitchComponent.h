#pragma once

#include "ecs/world/AIModule.h"

namespace Quillory {

/// Switches for all bots. Attached to the single entity of the AI world.
class AISwitchComponent final : public IComponent {
public:
    /// While false, bots neither make decisions nor move.
    bool Switch = false;
    bool StopMove = false;
    bool ShowNode = false;
    bool CanShoot = true;
};

/// Returns the switches of the running battle, or the default values outside a battle.
const AISwitchComponent& AISwitches();

}  // namespace Quillory
