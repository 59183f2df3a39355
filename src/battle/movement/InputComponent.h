#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// On the entity that the player's input moves; it makes that entity the local player.
class InputComponent final : public TagComponent {};

}  // namespace Quillory
