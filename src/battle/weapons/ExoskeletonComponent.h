#pragma once

#include "ecs/world/BattleTurns.h"
#include "engine/scene/Transform.h"

namespace Quillory {

/// The armour that a skill builds around an actor.
class ExoskeletonComponent final : public IComponent, public IBattleTurns {
public:
    /// None while he wears none.
    Ref<Transform> exoskeleton;

    void OnGameOver(GameEntity&) override;
};

}  // namespace Quillory
