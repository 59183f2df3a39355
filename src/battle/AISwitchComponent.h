#pragma once

#include "ecs/world/AIModule.h"

namespace Quillory {

/// Settings that apply to all bots of the battle. Attached to the entity that `AIModule::GetSingleEntity` returns.
class AISwitchComponent final : public IComponent {
public:
    /// While false, the bots' behaviour trees aren't ticked, so bots make no decisions. A bot that is already walking
    /// still finishes its path.
    bool Switch = false;
    bool StopMove = false;
    bool ShowNode = false;
    bool CanShoot = true;
};

/// Returns the settings for the bots of the current battle, or the default values outside a battle.
const AISwitchComponent& AISwitches();

}  // namespace Quillory
