#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Marks an entity that rests, such as a bullet in its pool. Systems leave it out with `NoneOf`.
class DisabledComponent final : public TagComponent {};

}  // namespace Quillory
