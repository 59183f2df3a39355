#pragma once

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// On the entity that the player's input moves; it makes that entity the local player.
class InputComponent final : public IComponent {
public:
    /// How the stick is read.
    PbProtocol::EInputDirType MoveType{};
};

}  // namespace Quillory
