#pragma once

#include "battle/crowd/AIBoidsPath.h"
#include "battle/crowd/MassAgent.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

enum class MassActionState { NONE = 0, START = 1, UPDATE = 2, END = 3 };
enum class MassActionType { NONE = 0, HIT_EFFECT = 1, DEAD = 2 };

/// On a monster that moves with the crowd.
class AIMassAgentComponent final : public IComponent {
public:
    /// The index of the monster's entity in the world of the bots.
    uint64_t aiIndex = 0;
    bool isDisableAILogic = false;

    /// How far the flinch or death has come that the monster plays without an action.
    MassActionState massActionState = MassActionState::NONE;
    MassActionType massActionType = MassActionType::NONE;
    bool EnablePunckBack = false;
    Vector3 PunchBackPos;
    float MassActionElapsedTime = 0;
    int32_t FresnelActionCurentFrame = 0;

    /// Finds agent and path on the logic model.
    void InitAgentComponent(GameEntity& entity);
    /// The monster's agent and path; none where the model lacks them.
    MassAgent* massAgent() const { return _aiMassAgent.Get(); }
    AIBoidsPath* agentPath() const { return _aiAgentPath.Get(); }

    /// Lets the monster run at a middle distance from the player, and else walk.
    void UpdateSpeed(const Vector3& playerPos);
    /// Switches the monster's logic off; it stands until its speed is next updated.
    void Halt();
    bool IsPunchedBack() const { return massActionState != MassActionState::NONE && EnablePunckBack; }
    /// Makes the point the only one of the monster's path and its destination, if it has a path.
    void HeadStraightFor(const Vector3& position);

    void InternalDestroy() override;

private:
    float BaseSpeed() const;

    Ref<MassAgent> _aiMassAgent;
    Ref<AIBoidsPath> _aiAgentPath;
};

}  // namespace Quillory
