#pragma once

#include "ecs/world/AIModule.h"
#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// What a bot is doing; several at once.
enum class AIActionState : uint32_t {
    Move = 1,
    Rotation = 2,
    Fire = 4,
    Idle = 8,
    AimEnemy = 16,
    RunAndHit = 32,
    Overlap = 64,
    BanRotation = 128,
    Skilling = 256,
    All = 0xFFFFFFFF,
};

/// What the nodes of a bot's tree know and decide; on his entity of the AI world.
class AIContextComponent final : public IComponent {
public:
    /// Whom he fights, and to what he walks.
    EntityRef target, navigateTarget;
    Vector3 nextPosition, destination;
    bool isNextPosition = false;
    /// Who hurt him; -1 for nobody.
    int32_t attackIndex = -1;
    uint32_t actionState = static_cast<uint32_t>(AIActionState::Move);

    void SetActionState(AIActionState states) { actionState |= static_cast<uint32_t>(states); }
    void DisableActionState(AIActionState states) { actionState &= ~static_cast<uint32_t>(states); }
    /// He forgets his targets and his way, and only moves.
    void ClearContext();
};

/// That of an actor of the battle; none for one without a mind.
AIContextComponent* AIContextOf(const GameEntity& actor);

}  // namespace Quillory
