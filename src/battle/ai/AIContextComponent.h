#pragma once

#include "ecs/world/AIModule.h"
#include "ecs/world/GameEntity.h"
#include "engine/math/Random.h"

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

constexpr AIActionState operator|(AIActionState a, AIActionState b) {
    return static_cast<AIActionState>(static_cast<uint32_t>(a) | static_cast<uint32_t>(b));
}

/// What a bot walks to.
enum class NavigationType { Enemy, Prop, Area, Patrol, FootBall, None, GoldCoin, CowboyHat, Weapon, Energy };

/// What the nodes of a bot's tree know and decide; on his entity of the AI world.
class AIContextComponent final : public IComponent {
public:
    /// Whom he fights, and to what he walks.
    EntityRef target, navigateTarget;
    NavigationType navigationType = NavigationType::None;
    /// The next corner of his path, and where it is to end.
    Vector3 nextPosition, destination;
    bool isNextPosition = false;
    /// Who hurt him; -1 for nobody.
    int32_t attackIndex = -1;
    uint32_t actionState = static_cast<uint32_t>(AIActionState::Move);
    RandomSequence random;
    int32_t UpdateFrame = 0;

    /// Whether he does any of these.
    bool CheckActionState(AIActionState states) const { return (actionState & static_cast<uint32_t>(states)) != 0; }
    void SetActionState(AIActionState states) { actionState |= static_cast<uint32_t>(states); }
    void DisableActionState(AIActionState states) { actionState &= ~static_cast<uint32_t>(states); }
    /// He only moves, but a ban on turning and a skill go on.
    void ResetActionState();
    void NavigateTo(GameEntity* goal, NavigationType type);
    /// He fights that actor and walks to him.
    void Pursue(GameEntity* goal, NavigationType type);
    /// He has nowhere to go any more, and keeps his enemy.
    void StopNavigation();
    /// He forgets his targets and his way, and only moves.
    void ClearContext();
};

/// That of an actor of the battle; none for one without a mind.
AIContextComponent* AIContextOf(const GameEntity& actor);

}  // namespace Quillory
