#pragma once

#include <optional>

#include "engine/math/Vector.h"

namespace Quillory {

class ActorDataComponent;

/// A dropped item and its experience, which is 0 if the server decides.
struct MonsterDrop {
    int32_t itemId = 0, exp = 0;
};

/// Chooses what a dead actor drops: at random for a normal monster, according to the table for an elite or boss. Empty
/// if the actor drops nothing.
std::optional<MonsterDrop> RollMonsterDrop(const ActorDataComponent& dead);

}  // namespace Quillory
