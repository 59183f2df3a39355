#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// On the actors that this client drives.
class LocalControlComponent final : public IComponent {
public:
    /// He may make move commands.
    bool Moveable = true;
    /// Off for the one step in which a confirmation is queued.
    bool Confirmable = true;
    /// His buttons answer.
    bool Controllable = true;
};

}  // namespace Quillory
