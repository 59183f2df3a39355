#pragma once

#include "ecs/world/BattleTurns.h"

namespace Quillory {

/// On what is shown: the drawn side of an entity.
class RenderTransformComponent final : public IComponent, public IBattleTurns {
public:
    /// Marked as the target of the local player's aim.
    bool isLock = false;

    void OnGameOver(GameEntity&) override;
};

}  // namespace Quillory
