#include "battle/ActorHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/nodes/BotTask.h"
#include "battle/ai/nodes/BotWalking.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "engine/navigation/NavMeshAgent.h"
#include "engine/render/DebugDraw.h"
#include "protocol/messages/Enums.h"

namespace Quillory {
namespace {
using namespace PbProtocol;

/// Walks to the goal that a search node has chosen, and can fire on the way. Succeeds after a second, so that the tree
/// can choose again. The next run keeps the destination, unless the actor or item there has disappeared.
class SeekTarget final : public DefaultActionV2 {
public:
    FIELDS(SeekTarget, bCheckNearEnemy, eSeekType, bCheckShoot)

    SeekTarget() : DefaultActionV2("BTree2:SeekTarget", "BTree2Update:SeekTarget") {}

    std::string Info() const override;
    void DrawDebug() override;

private:
    /// Result of the last tick. Only shown in the debug text returned by `Info`.
    enum Code {
        NoMesh = 1,
        NoTargetOrRejected = 2,
        TargetLost = 3,
        NoGoal = 4,
        Arrived = 5,
        NoPathYet = 6,
        FiresAtNear = 7,
        FiresAtMainInstead = 8,
        FiresAtMain = 9,
        Moving = 10,
        NoCorner = 13,
        PathFinished = 14,
    };

    void OnExecute() override;
    void Execute() override;
    void Update() override;

    bool SeeksPlace() const;
    GameEntity* NearEnemy() const { return bCheckNearEnemy ? nearEnemyTarget.Get() : nullptr; }
    void Finish(Code outcome, bool success);
    void GiveUp(Code outcome);
    void ReturnAgentToPlayer();
    bool ChooseDestination();
    Vector3 GoalPosition() const;
    bool SampleNear(const Vector3& goal, Vector3& point) const;
    bool HasArrived() const;
    void FollowPath();
    bool FireWhileWalking();
    void StopMoving();

    bool bCheckNearEnemy = true;
    NavigationType eSeekType = NavigationType::Enemy;
    bool bCheckShoot = false;

    ActorParameter nearEnemyTarget{this, StringConstant::BBNAME_TEMP_ENEMYTARGET};
    EntityRef target;
    /// Whether there was a target at the start. If so, a null `target` means that it was destroyed.
    bool mHadTarget = false;
    bool bRunToPosition = false;
    /// The actor or item at the destination. Empty if the bot is just walking to an area or patrol point.
    std::optional<EntityRef> mDestinationTarget;
    int32_t code = 0;
};

bool SeekTarget::SeeksPlace() const {
    return Context().navigationType == NavigationType::Area || Context().navigationType == NavigationType::Patrol;
}

void SeekTarget::Finish(Code outcome, bool success) {
    code = outcome;
    End(success);
}

void SeekTarget::GiveUp(Code outcome) {
    StopMoving();
    Finish(outcome, true);
}

void SeekTarget::OnExecute() {
    if (player) DefaultActionV2::OnExecute();
    else End(true);
}

void SeekTarget::Execute() {
    if (!Agent() || Context().navigationType != eSeekType || eSeekType == NavigationType::None) return End(false);
    target = Context().navigateTarget;
    mHadTarget = static_cast<bool>(target);
    if (target || SeeksPlace()) return ReturnAgentToPlayer();
    // The target was destroyed after the search. Clear the goal, so that the bot can choose another.
    StopMoving();
    End(false);
}

void SeekTarget::Update() {
    if (ElapsedTime() > 1) return End(true);
    const NavMeshAgent* agent = Agent();
    if (!agent || !agent->IsOnNavMesh()) return End(false);
    if (!SeeksPlace() && !mHadTarget) return Finish(NoTargetOrRejected, true);
    if (!SeeksPlace() && !AIUtilities::CheckCurrentTargetState(target.Get())) return GiveUp(TargetLost);
    if (mDestinationTarget && !AIUtilities::CheckCurrentTargetState(mDestinationTarget->Get())) bRunToPosition = false;
    if (!bRunToPosition && !ChooseDestination()) return;

    if (HasArrived()) {
        Context().destination = Position();
        GiveUp(Arrived);
    }
    if (agent->HasPath()) return FollowPath();
    code = NoPathYet;
    if (agent->PathPending() || agent->RemainingDistance() > 0.1f) return;
    bRunToPosition = false;
    Finish(PathFinished, true);
}

/// In auto battle, the agent moves a copy of the player. If the copy has strayed too far, moves it back to the player.
void SeekTarget::ReturnAgentToPlayer() {
    constexpr float kMaxCopyDistance = 3;
    if (player->isAI() || Distance(Agent()->GetTransform().Position(), Position()) < kMaxCopyDistance) return;
    Vector3 onMesh;
    if (!AIUtilities::SamplePostionInNavMesh(Position(), kMaxCopyDistance, onMesh)) return;
    Agent()->Warp(onMesh);
    bRunToPosition = false;
}

bool SeekTarget::ChooseDestination() {
    const Vector3 goal = GoalPosition();
    mDestinationTarget = SeeksPlace() ? std::nullopt : std::optional(target);
    Vector3 randomPos;
    // For areas and patrol points, a `goal` of zero means that none was chosen. For actors and items, zero is a valid
    // position.
    if (SeeksPlace() && goal == Vector3()) GiveUp(NoGoal);
    else if (!SampleNear(goal, randomPos)) Finish(NoMesh, false);
    else if (!Agent()->SetDestination(randomPos)) Finish(NoTargetOrRejected, false);
    else bRunToPosition = true;
    return bRunToPosition;
}

Vector3 SeekTarget::GoalPosition() const {
    if (SeeksPlace() || !target) return Context().destination;
    const Vector3 position = PositionOf(*target.Get());
    return target->CanbeHurt() && Row() ? AIUtilities::GetNextPostion(position, Position(), *Row(), true) : position;
}

bool SeekTarget::SampleNear(const Vector3& goal, Vector3& point) const {
    const bool isBig = Actor().actorType == EActorType_Boss || Actor().actorType == EActorType_Elite;
    if (isBig && IsPveBattle()) {
        // Only choose a position that the boss can reach in one second. A path to the current position of a running
        // player would soon be outdated.
        const float speed = Actor().GetNowFloat(PROPERTY_DATA_TYPE_SPEED);
        const Vector3 nextPosition = Position() + (goal - Position()).Normalized() * speed;
        if (AIUtilities::SamplePostionInNavMesh(nextPosition, 0.5f, point)) return true;
    }
    return AIUtilities::SamplePostionInNavMesh(goal, 3, point);
}

bool SeekTarget::HasArrived() const {
    const NavMeshAgent& agent = *Agent();
    const bool isChasing = (target && target->CanbeHurt()) || Context().navigationType == NavigationType::Enemy;
    return !isChasing && !agent.PathPending() && agent.RemainingDistance() <= agent.stoppingDistance + 0.1f;
}

void SeekTarget::FollowPath() {
    constexpr float kAutoBattleSpeed = 3;
    NavMeshAgent& agent = *Agent();
    const std::optional<Vector3> corner = NextCornerOf(agent, Position());
    if (!corner) {
        bRunToPosition = false;
        return Finish(NoCorner, false);
    }
    const Vector3 next = *corner;
    agent.isStopped = false;
    if (const auto* velocity = player->velocityComponent()) {
        if (!MayWalk(Bot())) {
            StopMoving();
            return End(false);
        }
        SetVelocityTowards(Bot(), next);
        agent.speed = player->isAI() ? velocity->GetRealSpeed() : kAutoBattleSpeed;
        agent.updatePosition = true;
    }
    Context().nextPosition = next;
    Context().isNextPosition = true;

    if (bCheckShoot && FireWhileWalking()) return;
    if (!Context().CheckActionState(AIActionState::BanRotation))
        AIUtilities::Face2Position(FacingOf(Bot()), next - Position(), Bot(), IndexOf<SmoothRotateComponent>, false);
    code = Moving;
}

bool SeekTarget::FireWhileWalking() {
    const auto inRange = [&](const GameEntity* other) {
        return AIUtilities::CheckCurrentTargetStateAndRange(&Bot(), other, 360, ShootDistance());
    };
    const auto fireAt = [&](const GameEntity* other, Code outcome) {
        code = outcome;
        return AIUtilities::Fire2Enemy(other, Bot(), ShootDistance(), *entity.Get());
    };
    const GameEntity* main = Context().target.Get();
    const GameEntity* near = inRange(NearEnemy()) ? NearEnemy() : nullptr;
    const float mainDistance = main && main->transformComponent() ? DistanceTo(*main) : INFINITY;
    if (near && mainDistance > DistanceTo(*near)) return fireAt(near, FiresAtNear);
    if (main && main->CanbeHurt() && inRange(main)) return fireAt(main, near ? FiresAtMainInstead : FiresAtMain);
    return false;
}

void SeekTarget::StopMoving() {
    StopWalking(Bot(), *Agent(), Context());
    if (bCheckNearEnemy) nearEnemyTarget.Set(nullptr);
}

std::string SeekTarget::Info() const {
    if (!entity || Status() == NodeStatus::Resting) return "SeekTarget";
    if (!entity->aiContextComponent()) return "aiCtxComp is null";
    const NavigationType type = Context().navigationType;
    if (type != eSeekType)
        return Format("SeekTarget:TypeMisMatch {0}vs{1},code[{2}]", NameOf(type), NameOf(eSeekType), code);

    const std::string near = NameOf(NearEnemy()), place = TextOf(Context().destination);
    if (SeeksPlace() && !bCheckNearEnemy) return Format("SeekTarget Pos[{0}]", place);
    if (SeeksPlace()) return Format("SeekTarget Pos[{0}]-当前次级目标[{1}]-DebugCode[{2}]", place, near, code);

    const ActorDataComponent* targetData = target ? target->actorDataComponent() : nullptr;
    if (type == NavigationType::Prop || type == NavigationType::Weapon)
        return targetData ? Format("Seek Prop[{0}][{1}]", RemarkOf(*target.Get()), targetData->actorItemId)
                          : "Seek NULL Prop";
    if (type != NavigationType::Enemy) return "Seek Target navigationType is NONE";
    if (!targetData) return "SeekTarget{NULL}";
    if (!bCheckNearEnemy) return Format("SeekTarget 主目标[{0}]DebugCode[{1}]", targetData->actorName, code);
    return Format("SeekTarget 主目标[{0}]-次目标[{1}]-DebugCode[{2}]", targetData->actorName, near, code);
}

void SeekTarget::DrawDebug() {
    constexpr Color kCyan{0, 1, 1, 1};
    if (!HasBot() || !Agent()) return;
    DrawPath(*Agent(), target.Get(), Context().nextPosition);
    if (bCheckNearEnemy) DebugDraw::Ray(Position(), FacingOf(Bot()) * ShootDistance(), kCyan);
    if (NearEnemy()) DebugDraw::Box(Bounds::OfSize(PositionOf(*NearEnemy()), Vector3::One()), {}, kCyan);
}

}  // namespace

REGISTER_NODE(SeekTarget)

}  // namespace Quillory
