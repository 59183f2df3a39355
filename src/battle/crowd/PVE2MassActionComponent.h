#pragma once

#include <vector>

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Monsters of the crowd that are flinching or dying. Instead of running an action for each, `PVE2MassActionSystem`
/// animates them, and stores their progress in `AIMassAgentComponent`. Attached to the scene entity.
class PVE2MassActionComponent final : public IComponent {
public:
    /// A monster is in at most one of these lists. Destroyed monsters are removed in the next fixed step.
    std::vector<EntityRef> HitEffectMonsterList, DeadActionMonsterList;

    /// Makes the monster flinch. Does nothing if it is already flinching or dying.
    void AddHitEffectMonster(GameEntity& monster, bool enablePunchBack);
    /// Makes the monster die, even if it is still flinching.
    void AddDeadActionMonster(GameEntity& monster);
    void RemoveHitEffectMonster(const GameEntity& monster);
    void RemoveDeadActionMonster(const GameEntity& monster);
};

}  // namespace Quillory
