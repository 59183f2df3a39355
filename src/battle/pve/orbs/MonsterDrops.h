#pragma once

#include <optional>

#include "engine/math/Vector.h"

namespace Quillory {

class ActorDataComponent;

/// An item, and its experience; 0 where the server knows its worth.
struct MonsterDrop {
    int32_t itemId = 0, exp = 0;
};

/// What that actor leaves this time: a monster of the crowd by chance, an elite or boss by the table.
std::optional<MonsterDrop> RollMonsterDrop(const ActorDataComponent& dead);

}  // namespace Quillory
