#pragma once

#include "battle/crowd/AIBoidsPath.h"
#include "battle/crowd/MassAgent.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

enum class MassActionState { NONE = 0, START = 1, UPDATE = 2, END = 3 };
enum class MassActionType { NONE = 0, HIT_EFFECT = 1, DEAD = 2 };

/// Attached to a monster that moves with the crowd.
class AIMassAgentComponent final : public IComponent {
public:
    /// Index of the monster's `AIEntity`.
    uint64_t aiIndex = 0;
    bool isDisableAILogic = false;

    /// `PVE2MassActionSystem` animates monsters that were hit or are dying. `massActionType` is the current animation,
    /// `massActionState` its progress.
    MassActionState massActionState = MassActionState::NONE;
    MassActionType massActionType = MassActionType::NONE;
    /// Whether the current hit pushes the monster back.
    bool EnablePunckBack = false;
    Vector3 PunchBackPos;
    float MassActionElapsedTime = 0;
    int32_t FresnelActionCurentFrame = 0;

    /// Finds the `MassAgent` and the `AIBoidsPath` on the invisible model that the entity's `TransformComponent`
    /// controls.
    void InitAgentComponent(GameEntity& entity);
    /// `massAgent` and `agentPath` return null if the model lacks the component.
    MassAgent* massAgent() const { return _aiMassAgent.Get(); }
    AIBoidsPath* agentPath() const { return _aiAgentPath.Get(); }

    /// Sets the monster's speed: it runs at a medium distance from the player, and walks otherwise.
    void UpdateSpeed(const Vector3& playerPos);
    /// Disables the monster's AI, and stops the monster until the next `UpdateSpeed`.
    void Halt();
    bool IsPunchedBack() const { return massActionState != MassActionState::NONE && EnablePunckBack; }
    /// Replaces the monster's path with a straight line to the position.
    void HeadStraightFor(const Vector3& position);

    void InternalDestroy() override;

private:
    float BaseSpeed() const;

    Ref<MassAgent> _aiMassAgent;
    Ref<AIBoidsPath> _aiAgentPath;
};

}  // namespace Quillory
