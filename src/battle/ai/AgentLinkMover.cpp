#include "battle/ai/AgentLinkMover.h"

#include "battle/ai/AgentComponent.h"
#include "ecs/world/GameEntity.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory {

void AgentLinkMover::Start() {
    mAgent = GetComponent<NavMeshAgent>();
    if (mAgent) mAgent->autoTraverseOffMeshLink = false;
}

void AgentLinkMover::Update() {
    if (!mAgent) return;
    if (!mAgent->IsOnOffMeshLink()) {
        // Something has moved the bot away from the link during the jump. Let the agent control its position again.
        if (std::exchange(mStart, std::nullopt)) mAgent->updatePosition = true;
        return;
    }
    if (!mStart) {
        mStart = GetTransform().Position();
        mProgress = 0;
        if (m_Method == OffMeshLinkMoveMethod::Parabola) mAgent->updatePosition = false;
    }
    if (Cross(mAgent->CurrentOffMeshLink()->end + Vector3::Up() * mAgent->baseOffset)) Land();
}

bool AgentLinkMover::Cross(const Vector3& end) {
    constexpr float kJumpHeight = 0.8f;
    switch (m_Method) {
        case OffMeshLinkMoveMethod::Teleport: break;
        case OffMeshLinkMoveMethod::NormalSpeed:
            GetTransform().SetPosition(MoveTowards(GetTransform().Position(), end, mAgent->speed * Time::DeltaTime()));
            return GetTransform().Position() == end;
        case OffMeshLinkMoveMethod::Parabola: return Fly(end, kJumpHeight * 4 * (mProgress - mProgress * mProgress), 1);
        case OffMeshLinkMoveMethod::Curve: return Fly(end, m_Curve.Evaluate(mProgress), 0.5f);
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
