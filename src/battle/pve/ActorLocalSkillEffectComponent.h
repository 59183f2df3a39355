#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

/// The effects of skills that this client works out around an actor.
class ActorLocalSkillEffectComponent final : public IComponent {
public:
    void AddMonsterHitDamgeFilter() { NotBuiltYet("ActorLocalSkillEffectComponent::AddMonsterHitDamgeFilter"); }
};

}  // namespace Quillory
