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
    enum DebugCode {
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

    /// Returns whether the bot's goal is an area or patrol point, not an actor or item.
    bool SeeksPlace() const;
    /// Returns the enemy at which the bot can fire on the way. Null if there is none, or if `bCheckNearEnemy` is false.
    GameEntity* NearEnemy() const { return bCheckNearEnemy ? nearEnemyTarget.Get() : nullptr; }
    /// These end the node. The code is only shown in the debug text.
    void SucceedWith(DebugCode outcome);
    void FailWith(DebugCode outcome);
    /// Stops the bot and clears its goal. The node succeeds, so that the tree can choose another goal.
    void ClearGoalAndSucceed(DebugCode outcome);
    void ReturnAgentToPlayer();
    /// Sends the agent to a position near the goal. If this fails, ends the node and returns false.
    bool ChooseDestination();
    Vector3 GoalPosition() const;
    /// Finds a point on the navigation mesh near the goal. Returns false if there is none.
    bool SampleNear(const Vector3& goal, Vector3& point) const;
    /// Returns whether the bot is at its goal. A bot never arrives at an enemy, because it keeps chasing it.
    bool HasArrived() const;
    void FollowPath();
    /// Lets the agent move the bot to the next corner of its path. Returns false if something prevents the bot from
    /// walking, such as a skill.
    bool WalkTo(const Vector3& corner);
    bool FireWhileWalking();
    /// Stops the bot and clears its goal.
    void StopMoving();

    bool bCheckNearEnemy = true;
    NavigationType eSeekType = NavigationType::Enemy;
    /// Whether the bot fires on the way.
    bool bCheckShoot = false;

    ActorParameter nearEnemyTarget{this, StringConstant::BBNAME_TEMP_ENEMYTARGET};
    /// The actor or item to which the bot walks. Null if the goal is an area or patrol point.
    EntityRef target;
    /// Whether there was a target at the start. If so, a null `target` means that it was destroyed.
    bool mHadTarget = false;
    /// Whether the agent has a destination. Kept between runs of the node, so that the bot finishes its path.
    bool bRunToPosition = false;
    /// The actor or item at the destination. Empty if the bot is just walking to an area or patrol point.
    std::optional<EntityRef> mDestinationTarget;
    int32_t code = 0;
};

bool SeekTarget::SeeksPlace() const {
    return Context().navigationType == NavigationType::Area || Context().navigationType == NavigationType::Patrol;
}

void SeekTarget::SucceedWith(DebugCode outcome) {
    code = outcome;
    Succeed();
}

void SeekTarget::FailWith(DebugCode outcome) {
    code = outcome;
    Fail();
}

void SeekTarget::ClearGoalAndSucceed(DebugCode outcome) {
    StopMoving();
    SucceedWith(outcome);
}

void SeekTarget::OnExecute() {
    if (player) DefaultActionV2::OnExecute();
    else Succeed();
}

/// Called when the tree reaches this node. Fails if the bot has no goal of the type `eSeekType`. Otherwise, `Update`
/// makes the bot walk in the following ticks.
void SeekTarget::Execute() {
    if (!Agent() || Context().navigationType != eSeekType || eSeekType == NavigationType::None) return Fail();
    target = Context().navigateTarget;
    mHadTarget = static_cast<bool>(target);
    if (!target && !SeeksPlace()) {
        // The target was destroyed after the search. Clear the goal, so that the bot can choose another.
        StopMoving();
        return Fail();
    }
    const bool isAutoBattle = !Bot().isAI();
    if (isAutoBattle) ReturnAgentToPlayer();
}

/// Called in each tick while the bot walks.
void SeekTarget::Update() {
    constexpr float kMaxSeconds = 1, kArrivalDistance = 0.1f;
    // End regularly, so that the tree can choose another goal. If it doesn't, the node starts again.
    if (ElapsedTime() > kMaxSeconds) return Succeed();
    const NavMeshAgent* agent = Agent();
    if (!agent || !agent->IsOnNavMesh()) return Fail();

    if (!SeeksPlace()) {
        // The node started with a place as its goal, but the goal has changed in the meantime.
        if (!mHadTarget) return SucceedWith(DebugCode::NoTargetOrRejected);
        if (!AIUtilities::CheckCurrentTargetState(target.Get())) return ClearGoalAndSucceed(DebugCode::TargetLost);
    }

    // Normally, the bot first walks to its previous destination. But if the actor or item there has disappeared, it
    // chooses a new destination immediately.
    if (mDestinationTarget && !AIUtilities::CheckCurrentTargetState(mDestinationTarget->Get())) bRunToPosition = false;
    if (!bRunToPosition && !ChooseDestination()) return;

    if (HasArrived()) {
        Context().destination = Position();
        ClearGoalAndSucceed(DebugCode::Arrived);
        // The node has succeeded, and the lines below can't change that. But they are still needed: at the end of the
        // path, they reset `bRunToPosition`, so that the next run chooses a new destination.
    }
    if (agent->HasPath()) return FollowPath();
    code = DebugCode::NoPathYet;
    if (agent->PathPending() || agent->RemainingDistance() > kArrivalDistance) return;
    bRunToPosition = false;
    SucceedWith(DebugCode::PathFinished);
}

/// Called in auto battle, in which the agent moves a copy of the player. If the copy has strayed too far, moves it back
/// to the player.
void SeekTarget::ReturnAgentToPlayer() {
    constexpr float kMaxCopyDistance = 3;
    if (Distance(Agent()->GetTransform().Position(), Position()) < kMaxCopyDistance) return;
    Vector3 onMesh;
    if (!AIUtilities::SamplePostionInNavMesh(Position(), kMaxCopyDistance, onMesh)) return;
    Agent()->Warp(onMesh);
    bRunToPosition = false;
}

bool SeekTarget::ChooseDestination() {
    const Vector3 goal = GoalPosition();
    mDestinationTarget = SeeksPlace() ? std::nullopt : std::optional(target);

    // For areas and patrol points, a `goal` of zero means that none was chosen. For actors and items, zero is a valid
    // position.
    if (SeeksPlace() && goal == Vector3()) {
        ClearGoalAndSucceed(DebugCode::NoGoal);
        return false;
    }
    Vector3 destination;
    if (!SampleNear(goal, destination)) {
        FailWith(DebugCode::NoMesh);
        return false;
    }
    if (!Agent()->SetDestination(destination)) {
        FailWith(DebugCode::NoTargetOrRejected);
        return false;
    }
    bRunToPosition = true;
    return true;
}

Vector3 SeekTarget::GoalPosition() const {
    if (SeeksPlace() || !target) return Context().destination;
    const Vector3 position = PositionOf(*target.Get());
    // Walk directly to items, but choose a good position for fighting near an enemy.
    const bool isEnemy = target->CanbeHurt();
    return isEnemy && Row() ? AIUtilities::GetNextPostion(position, Position(), *Row(), /*attack=*/true) : position;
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
    constexpr float kMaxDistanceToMesh = 3;
    return AIUtilities::SamplePostionInNavMesh(goal, kMaxDistanceToMesh, point);
}

bool SeekTarget::HasArrived() const {
    const NavMeshAgent& agent = *Agent();
    const bool isChasing = (target && target->CanbeHurt()) || Context().navigationType == NavigationType::Enemy;
    return !isChasing && !agent.PathPending() && agent.RemainingDistance() <= agent.stoppingDistance + 0.1f;
}

/// Makes the bot walk to the next corner of its path. On the way, the bot fires at enemies if `bCheckShoot` is set.
/// Otherwise, or if it can't fire, it looks ahead.
void SeekTarget::FollowPath() {
    const std::optional<Vector3> corner = NextCornerOf(*Agent(), Position());
    if (!corner) {
        // The next run chooses a new destination.
        bRunToPosition = false;
        return FailWith(DebugCode::NoCorner);
    }
    if (!WalkTo(*corner)) {
        StopMoving();
        return Fail();
    }
    if (bCheckShoot && FireWhileWalking()) return;
    if (!Context().CheckActionState(AIActionState::BanRotation)) TurnTowards(Bot(), *corner);
    code = DebugCode::Moving;
}

bool SeekTarget::WalkTo(const Vector3& corner) {
    // In auto battle, `AIAgentSystem` replaces this with the player's real speed in the next frame.
    constexpr float kAutoBattleSpeed = 3;
    NavMeshAgent& agent = *Agent();
    agent.isStopped = false;
    if (const auto* velocity = Bot().velocityComponent()) {
        if (!MayWalk(Bot())) return false;
        SetVelocityTowards(Bot(), corner);
        agent.speed = Bot().isAI() ? velocity->GetRealSpeed() : kAutoBattleSpeed;
        agent.updatePosition = true;
    }
    Context().SetNextPosition(corner);
    return true;
}

/// Makes the walking bot fire at its main target or at the nearest enemy, whichever is closer. Returns false if the bot
/// doesn't fire, for example because neither is in range, or because no enemy is in the line of fire. If the main
/// target is closer, but dead or invisible, the bot fires at neither.
bool SeekTarget::FireWhileWalking() {
    const float range = ShootDistance();
    const auto isInRange = [&](const GameEntity* other) {
        constexpr float kAllDirections = 360;
        return AIUtilities::CheckCurrentTargetStateAndRange(&Bot(), other, kAllDirections, range);
    };

    const GameEntity* mainTarget = Context().target.Get();
    const float mainDistance = mainTarget && mainTarget->transformComponent() ? DistanceTo(*mainTarget) : INFINITY;
    const GameEntity* nearEnemy = NearEnemy();
    const bool canFireAtNear = isInRange(nearEnemy);

    if (canFireAtNear && DistanceTo(*nearEnemy) < mainDistance) {
        code = DebugCode::FiresAtNear;
        return AIUtilities::Fire2Enemy(nearEnemy, Bot(), range, AIData());
    }
    if (mainTarget && mainTarget->CanbeHurt() && isInRange(mainTarget)) {
        code = canFireAtNear ? DebugCode::FiresAtMainInstead : DebugCode::FiresAtMain;
        return AIUtilities::Fire2Enemy(mainTarget, Bot(), range, AIData());
    }
    return false;
}

void SeekTarget::StopMoving() {
    StopWalking(Bot(), *Agent(), Context());
    if (bCheckNearEnemy) nearEnemyTarget.Set(nullptr);
}

// Returns a text for debugging, which contains the bot's main target (主目标) and the second one at which it can fire
// on the way (次目标).
std::string SeekTarget::Info() const {
    if (!entity || Status() == NodeStatus::Resting) return "SeekTarget";
    if (!entity->aiContextComponent()) return "aiCtxComp is null";
    const NavigationType type = Context().navigationType;
    if (type != eSeekType)
        return Format("SeekTarget:TypeMisMatch {0}vs{1},code[{2}]", NameOf(type), NameOf(eSeekType), code);

    const std::string near = NameOf(NearEnemy()), place = TextOf(Context().destination);
    const ActorDataComponent* targetData = target ? target->actorDataComponent() : nullptr;
    switch (type) {
        case NavigationType::Area:
        case NavigationType::Patrol:
            if (!bCheckNearEnemy) return Format("SeekTarget Pos[{0}]", place);
            return Format("SeekTarget Pos[{0}]-当前次级目标[{1}]-DebugCode[{2}]", place, near, code);
        case NavigationType::Prop:
        case NavigationType::Weapon:
            if (!targetData) return "Seek NULL Prop";
            return Format("Seek Prop[{0}][{1}]", RemarkOf(*target.Get()), targetData->actorItemId);
        case NavigationType::Enemy:
            if (!targetData) return "SeekTarget{NULL}";
            if (!bCheckNearEnemy) return Format("SeekTarget 主目标[{0}]DebugCode[{1}]", targetData->actorName, code);
            return Format("SeekTarget 主目标[{0}]-次目标[{1}]-DebugCode[{2}]", targetData->actorName, near, code);
        default: return "Seek Target navigationType is NONE";
    }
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
