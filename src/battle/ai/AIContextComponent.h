#pragma once

#include "ecs/world/AIModule.h"
#include "ecs/world/GameEntity.h"
#include "engine/math/Random.h"

namespace Quillory {

/// Flags that describe what a bot is doing.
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

/// The kind of goal that a bot is walking to.
enum class NavigationType { Enemy, Prop, Area, Patrol, FootBall, None, GoldCoin, CowboyHat, Weapon, Energy };

/// A bot's targets, path and current activity, shared by the nodes of its behaviour tree. Attached to the bot's
/// `AIEntity`.
class AIContextComponent final : public IComponent {
public:
    /// `target` is the enemy that the bot is fighting. `navigateTarget` is the actor or item to which the bot is
    /// walking.
    EntityRef target, navigateTarget;
    NavigationType navigationType = NavigationType::None;
    /// `nextPosition` is the next corner of the bot's path. `destination` is the end of the path.
    Vector3 nextPosition, destination;
    /// Whether the bot is walking to `nextPosition`.
    bool isNextPosition = false;
    /// Index of an actor that has recently hit the bot, and should become its target; -1 if there is none.
    int32_t attackIndex = -1;
    uint32_t actionState = static_cast<uint32_t>(AIActionState::Move);
    RandomSequence random;
    int32_t UpdateFrame = 0;
    /// Seconds since the bot's tree was last ticked.
    float sinceTick = 0;

    /// Returns whether any of the given flags is set.
    bool CheckActionState(AIActionState states) const { return (actionState & static_cast<uint32_t>(states)) != 0; }
    void SetActionState(AIActionState states) { actionState |= static_cast<uint32_t>(states); }
    void DisableActionState(AIActionState states) { actionState &= ~static_cast<uint32_t>(states); }
    /// Sets the flag `Move`, and clears all other flags except `BanRotation` and `Skilling`.
    void ResetActionState();
    void NavigateTo(GameEntity* goal, NavigationType type);
    /// Makes the bot fight the actor and walk to it: sets both `target` and `navigateTarget`.
    void Pursue(GameEntity* goal, NavigationType type);
    /// Stores the next corner of the bot's path. The navigation agent moves the bot there.
    void SetNextPosition(const Vector3& corner);
    /// Makes the bot stop walking to its goal, and calls `ResetActionState`. The bot keeps fighting the same enemy.
    void StopNavigation();
    /// Clears the bot's enemy, goal and path. Also sets the flag `Move`, and clears all other flags.
    void ClearContext();
};

/// Returns the AI context of an actor in the battle, or null.
AIContextComponent* AIContextOf(const GameEntity& actor);

}  // namespace Quillory
