#pragma once

#include "ecs/world/AIModule.h"

namespace Quillory {

/// The main switch of all bots; on the single entity of their world.
class AISwitchComponent final : public IComponent {
public:
    /// The bots think and walk only while it is set.
    bool Switch = false;
    bool StopMove = false;
    bool ShowNode = false;
    bool CanShoot = true;
};

/// The switches of the running battle's bots; their first values outside one.
const AISwitchComponent& AISwitches();

}  // namespace Quillory
