#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// The monsters of the crowd that flinch or die without an action of their own; on the scene entity.
class PVE2MassActionComponent final : public IComponent {
public:
    void AddHitEffectMonster(GameEntity& monster, bool enablePunchBack);
    void AddDeadActionMonster(GameEntity& monster);
};

}  // namespace Quillory
