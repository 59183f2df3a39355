#pragma once

#include <optional>

#include "engine/math/Vector.h"

namespace Quillory {

class ActorDataComponent;

/// An item that a dead monster drops. `exp` is the experience for picking it up, or 0 if the server decides how much it
/// is.
struct MonsterDrop {
    int32_t itemId = 0, exp = 0;
};

/// Returns what a dead actor drops. A normal monster drops its experience with a certain probability; the drop of an
/// elite or boss is set in a table. Empty if the actor drops nothing.
std::optional<MonsterDrop> RollMonsterDrop(const ActorDataComponent& dead);

}  // namespace Quillory
