#pragma once

#include "ecs/world/BattleTurns.h"
#include "engine/scene/Transform.h"

namespace Quillory {

class Animator;

/// The armour that a skill builds around an actor.
class ExoskeletonComponent final : public IComponent, public IBattleTurns {
public:
    /// None while he wears none.
    Ref<Transform> exoskeleton;
    Ref<Animator> animatorController;

    void OnGameOver(GameEntity&) override;
};

}  // namespace Quillory
