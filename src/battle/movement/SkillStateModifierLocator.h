#pragma once

#include <cstdint>

namespace Quillory {

class GameEntity;

namespace SkillStateModifierLocator {

/// Leaves the simulated skill movement, and queues the move that tells the server.
void ExistSkillSim(GameEntity& entity, int32_t exitActionId, bool bClearDirType);

}  // namespace SkillStateModifierLocator

}  // namespace Quillory
