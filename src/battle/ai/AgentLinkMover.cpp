#include "battle/ai/AgentLinkMover.h"

#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/ai/AgentComponent.h"
#include "ecs/world/GameEntity.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory {

void AgentLinkMover::Start() {
    mAgent = GetComponent<NavMeshAgent>();
    if (mAgent) mAgent->autoTraverseOffMeshLink = false;
}

// Called in each frame. When the navigation agent reaches a link, it stops there, and this function moves the bot
// across.
void AgentLinkMover::Update() {
    const FightGame* battle = GetFightGame();
    const bool isPaused = battle && battle->Pause();
    if (!mAgent || isPaused) return;
    if (!mAgent->IsOnOffMeshLink()) {
        // Something has moved the bot away from the link during the jump. Let the agent control its position again.
        if (mStart) {
            mStart.reset();
            mAgent->updatePosition = true;
        }
        return;
    }

    const bool hasJustStarted = !mStart;
    if (hasJustStarted) {
        mStart = GetTransform().Position();
        mProgress = 0;
        // During the jump, only this component sets the bot's position. `Land` gives the control back to the agent.
        if (m_Method == OffMeshLinkMoveMethod::Parabola) mAgent->updatePosition = false;
    }

    // The agent's position is `baseOffset` above the mesh.
    const Vector3 end = mAgent->CurrentOffMeshLink()->end + Vector3::Up() * mAgent->baseOffset;
    const bool hasArrived = MoveTo(end);
    if (hasArrived) Land();
}

bool AgentLinkMover::MoveTo(const Vector3& end) {
    constexpr float kJumpHeight = 0.8f, kParabolaDuration = 1, kCurveDuration = 0.5f;
    switch (m_Method) {
        case OffMeshLinkMoveMethod::Teleport:
            // `Land` completes the link, which moves the bot to its end.
            return true;
        case OffMeshLinkMoveMethod::NormalSpeed:
            GetTransform().SetPosition(MoveTowards(GetTransform().Position(), end, mAgent->speed * Time::DeltaTime()));
            return GetTransform().Position() == end;
        case OffMeshLinkMoveMethod::Parabola: {
            // 0 at both ends, and `kJumpHeight` in the middle.
            const float height = kJumpHeight * 4 * (mProgress - mProgress * mProgress);
            return Fly(end, height, kParabolaDuration);
        }
        case OffMeshLinkMoveMethod::Curve: return Fly(end, m_Curve.Evaluate(mProgress), kCurveDuration);
    }
    return true;
}

bool AgentLinkMover::Fly(const Vector3& end, float height, float duration) {
    if (mProgress >= 1) return true;
    GetTransform().SetPosition(Lerp(*mStart, end, mProgress) + Vector3::Up() * height);
    mProgress += Time::DeltaTime() / duration;
    return false;
}

void AgentLinkMover::Land() {
    mStart.reset();
    if (m_Method == OffMeshLinkMoveMethod::Parabola) {
        mAgent->updatePosition = true;
        // Pause the bot's behaviour tree. `RigibodySystem` resumes it when the bot is on the ground. Don't do this for
        // the local player in auto battle, because nothing would resume the tree.
        if (agentComponent && agentComponent->GetEntity()->isAI()) agentComponent->isDisableAILogic = true;
    }
    mAgent->CompleteOffMeshLink();
}

REGISTER_COMPONENT(AgentLinkMover)

}  // namespace Quillory
