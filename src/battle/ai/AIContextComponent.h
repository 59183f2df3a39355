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
    /// Whom the bot fights, and to what he walks.
    EntityRef target, navigateTarget;
    NavigationType navigationType = NavigationType::None;
    /// The next corner of the bot's path, and where it is to end.
    Vector3 nextPosition, destination;
    bool isNextPosition = false;
    /// The index of the actor who hurt the bot; -1 for nobody.
    int32_t attackIndex = -1;
    uint32_t actionState = static_cast<uint32_t>(AIActionState::Move);
    RandomSequence random;
    int32_t UpdateFrame = 0;
    /// The seconds since the bot's tree was last ticked.
    float sinceTick = 0;

    /// Whether the bot does any of these.
    bool CheckActionState(AIActionState states) const { return (actionState & static_cast<uint32_t>(states)) != 0; }
    void SetActionState(AIActionState states) { actionState |= static_cast<uint32_t>(states); }
    void DisableActionState(AIActionState states) { actionState &= ~static_cast<uint32_t>(states); }
    /// Lets the bot only move; but a ban on turning and a skill go on.
    void ResetActionState();
    void NavigateTo(GameEntity* goal, NavigationType type);
    /// Lets the bot fight that actor and walk to him.
    void Pursue(GameEntity* goal, NavigationType type);
    /// Leaves the bot nowhere to go; he keeps his enemy.
    void StopNavigation();
    /// Makes the bot forget his targets and his way, so that he only moves.
    void ClearContext();
};

/// The mind of an actor of the battle; none for one without.
AIContextComponent* AIContextOf(const GameEntity& actor);

}  // namespace Quillory
