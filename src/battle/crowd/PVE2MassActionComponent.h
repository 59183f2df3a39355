#pragma once

#include <vector>

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// The monsters of the crowd that flinch or die without an action of their own; on the scene entity. How far each has
/// come stands in its `AIMassAgentComponent`.
class PVE2MassActionComponent final : public IComponent {
public:
    /// A monster is in one of them at most. One that is destroyed is dropped by the next step.
    std::vector<EntityRef> HitEffectMonsterList, DeadActionMonsterList;

    /// Lets the monster flinch; does nothing while it flinches or dies.
    void AddHitEffectMonster(GameEntity& monster, bool enablePunchBack);
    /// Lets the monster die, which cuts its flinch short.
    void AddDeadActionMonster(GameEntity& monster);
    void RemoveHitEffectMonster(const GameEntity& monster);
    void RemoveDeadActionMonster(const GameEntity& monster);
};

}  // namespace Quillory
