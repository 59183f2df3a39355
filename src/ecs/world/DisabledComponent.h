#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Marks an unused entity, such as a pooled bullet. Systems exclude these entities with `NoneOf`.
class DisabledComponent final : public TagComponent {};

}  // namespace Quillory
