#include "battle/AISwitchComponent.h"
#include "battle/ActorHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/nodes/BotTask.h"
#include "battle/ai/nodes/BotWalking.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/movement/facing/SmoothRotateComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "engine/navigation/NavMeshAgent.h"
#include "engine/render/DebugDraw.h"
#include "engine/time/Time.h"

namespace Quillory {
namespace {
using namespace StringConstant;

/// Fires at the bot's target while running to a good position near it.
class FireintheHoleV2 final : public DefaultActionV2 {
public:
    FIELDS(FireintheHoleV2, bRandomMove, face2EnemyPosOffset, shootInterval)

    FireintheHoleV2() : DefaultActionV2("BTree2:FireintheHole") {}

    std::string Info() const override {
        if (!HasBot() || Status() == NodeStatus::Resting) return "FireintheHole";
        if (!Bot().weaponComponent()) return "FireIntheHole[Failed][NoWeapon]";
        if (!Context().target || !AISwitches().CanShoot) return "FireIntheHole[Failed][目标丢失]";
        if (bCannotShoot) return Format("FireIntheHole[Failed][不满足射击条件][距离：{0}]", ShootDistance());
        return Format("FireIntheHole[Success][{0}]", code);
    }

    void DrawDebug() override {
        if (!HasBot() || !Context().target) return;
        DebugDraw::Sphere(Context().nextPosition, 0.5f, {0, 0, 1, 1});
        DebugDraw::Line(Position(), PositionOf(*Context().target.Get()), {1, 0, 0, 1});
    }

private:
    /// Result of the last tick. Only shown in the debug text returned by `Info`.
    enum DebugCode { NoMesh = 1, Rejected = 2, Arrived = 5, Firing = 6, TargetLost = 7, TargetWithoutModel = 9 };

    /// Faces the target and fires once. Fails if there is no target, or if the bot can't fire at it.
    void Execute() override {
        if (!Bot().weaponComponent() || !Agent()) return Fail();
        if (!AISwitches().CanShoot) Context().target = nullptr;
        const GameEntity* target = Context().target.Get();
        if (target) {
            Face(*target);
            bCannotShoot = !PullTrigger(*target);
            if (!bCannotShoot) lastShootTime = Time::FixedNow();
            PointWeapon(*target);
        }
        if (!target || bCannotShoot) {
            AIUtilities::CeaseFire(Bot(), AIData());
            return Fail();
        }
        // With `bRandomMove`, the node keeps running: `Update` makes the bot fire while it runs to another position.
        if (!bRandomMove) Succeed();
    }

    /// Called in each tick while the bot runs to a position near the target. The node succeeds when the bot arrives, or
    /// when the target is lost. It fails after a few seconds, or if something prevents the bot from running.
    void Update() override {
        constexpr float kMaxSeconds = 3, kArrivalDistance = 0.1f;
        const GameEntity* target = Context().target.Get();
        // If another enemy hits the bot, the tree can make the bot fight that enemy instead.
        const bool hitByAnother = target && Context().attackIndex != -1 && Context().attackIndex != ActorIndex(*target);
        if (ElapsedTime() > kMaxSeconds || hitByAnother || !Agent()) return Fail();
        if (!AIUtilities::CheckCurrentTargetState(target)) return SucceedWith(DebugCode::TargetLost);
        if (!target->transformComponent()->GetRoot()) return SucceedWith(DebugCode::TargetWithoutModel);
        if (!bRunToPosition && !ChooseSpot(*target)) return;

        const NavMeshAgent& agent = *Agent();
        if (agent.HasPath()) {
            if (!RunOn(*target)) return Fail();
        } else if (!agent.PathPending() && agent.RemainingDistance() <= kArrivalDistance) {
            bRunToPosition = false;
            return SucceedWith(DebugCode::Arrived);
        }
        // Also fires.
        FaceToTarget(*target);
        code = DebugCode::Firing;
    }

    void SucceedWith(DebugCode outcome) {
        code = outcome;
        Succeed();
    }

    void FailWith(DebugCode outcome) {
        code = outcome;
        Fail();
    }

    /// Immediately turns the bot towards the target.
    void Face(const GameEntity& target) const {
        const Vector3 direction = PositionOf(target) - Position();
        AIUtilities::Face2Position({}, direction, Bot(), IndexOf<SmoothRotateComponent>, /*bImmediate=*/true);
    }

    /// Makes the weapon fire in its next update, if it is ready. Returns false if the bot doesn't pull the trigger, for
    /// example because no enemy is in the line of fire.
    bool PullTrigger(const GameEntity& target) const {
        return AIUtilities::Fire2Enemy(&target, Bot(), ShootDistance(), AIData());
    }

    /// Sets the direction of the shot. Normally, the bot fires straight ahead.
    void PointWeapon(const GameEntity& target) const {
        Vector3& angles = Bot().weaponComponent()->shootDir;
        if (face2EnemyPosOffset != Vector3())
            angles = Quaternion::LookRotation(PositionOf(target) + face2EnemyPosOffset - Position()).EulerAngles();
        else if (Bot().forwardComponent()) angles = Bot().forwardComponent()->GetEulerAngle();
    }

    /// Sends the agent to a good position near the target. If this fails, returns false, and either ends the node or
    /// tries again in the next tick.
    bool ChooseSpot(const GameEntity& target) {
        constexpr float kMaxDistanceToMesh = 3;
        const Vector3 position = PositionOf(target);
        const Vector3 destination =
            Row() ? AIUtilities::GetNextPostion(position, Position(), *Row(), /*attack=*/true) : position;
        // The nearest position that the bot can reach.
        Vector3 kRandomCirclePos;
        if (!AIUtilities::SamplePostionInNavMesh(destination, kMaxDistanceToMesh, kRandomCirclePos)) {
            // The node keeps running, and tries again in the next tick.
            code = DebugCode::NoMesh;
            return false;
        }
        if (!Agent()->SetDestination(kRandomCirclePos)) {
            FailWith(DebugCode::Rejected);
            return false;
        }
        bRunToPosition = true;
        return true;
    }

    /// Lets the agent move the bot along its path. Returns false if the bot isn't allowed to move.
    ///
    /// It is intended that the bot's velocity and `nextPosition` don't follow the path, but point straight at the
    /// target: the agent doesn't use them.
    bool RunOn(const GameEntity& target) const {
        Agent()->isStopped = false;
        if (const auto* velocity = Bot().velocityComponent()) {
            if (!MayWalk(Bot())) {
                // Sets the velocity to zero.
                SetVelocityTowards(Bot(), Position());
                return false;
            }
            SetVelocityTowards(Bot(), PositionOf(target));
            Agent()->speed = velocity->GetRealSpeed();
            // A push may have switched this off. The bot would then run on the spot. If it is still in the air, let it
            // fall first.
            if (HasState(Bot(), State::OnGrounded)) Agent()->updatePosition = true;
        }
        Context().SetNextPosition(PositionOf(target));
        return true;
    }

    /// Faces the target, and fires if `shootInterval` has passed since the last shot.
    void FaceToTarget(const GameEntity& target) {
        // Abort a gradual turn, which could turn the bot away from the target again.
        Bot().RemoveComponent<SmoothRotateComponent>();
        Face(target);
        const bool hasInterval = shootInterval > 0;
        if (hasInterval && lastShootTime != 0 && Time::FixedNow() - lastShootTime <= shootInterval) return;
        PullTrigger(target);
        if (hasInterval) lastShootTime = Time::FixedNow();
    }

    /// Whether the bot continues to fire while it runs to another position near the target. Otherwise, the node ends
    /// after the first shot.
    bool bRandomMove = true;
    /// Where to aim, relative to the target's position. If zero, the bot fires straight ahead.
    Vector3 face2EnemyPosOffset;
    /// Minimum time between shots while running, in seconds; 0 if there is no limit.
    float shootInterval = 0;

    /// Fixed-step time of the last shot; 0 if there was none.
    double lastShootTime = 0;
    bool bCannotShoot = false;
    /// Whether the bot is running to a position near the target. Reset when the bot arrives, but not when the node
    /// starts again.
    bool bRunToPosition = false;
    int32_t code = 0;
};

/// Stops firing, and then only fires while an enemy is in the line of fire. Runs until interrupted.
class StopWeaponFireV2 final : public DefaultActionV2 {
public:
    FIELDS(StopWeaponFireV2, fShootDistance)

    StopWeaponFireV2() : DefaultActionV2("BTree2:StopWeaponFire") {}

private:
    void Execute() override { CeaseFire(); }

    void Update() override {
        const bool hasFired = AIUtilities::Fire2Enemy(Context().target.Get(), Bot(), fShootDistance, AIData());
        if (!hasFired) CeaseFire();
    }

    void CeaseFire() const {
        if (Bot().weaponComponent()) AIUtilities::CeaseFire(Bot(), AIData());
    }

    float fShootDistance = 0;
};

/// Makes the bot face its target instead of the direction in which it is walking.
class AimatTargetV2 final : public DefaultActionV2 {
public:
    FIELDS(AimatTargetV2, eTargetType)

    std::string Info() const override {
        const GameEntity* target = entity ? targetBB.Get() : nullptr;
        return target && target->actorDataComponent() ? Format("Aim At Enemy[{0}]", NameOf(target)) : "AimatTargetV2";
    }

private:
    void Init() override {
        if (eTargetType != NavigationType::Enemy) targetBB.name = BBNAME_FOOTBALL;
    }

    void Execute() override {
        if (!targetBB.Get()) {
            Context().DisableActionState(AIActionState::AimEnemy);
            Context().target = nullptr;
            return Fail();
        }
        if (!Bot().weaponComponent()) return Fail();
        Context().SetActionState(AIActionState::AimEnemy);
        Succeed();
    }

    NavigationType eTargetType = NavigationType::Enemy;
    ActorParameter targetBB{this, BBNAME_TARGET};
};

/// Starts turning the bot towards its target or along its path. If the bot is already turning, waits for the turn to
/// end.
class SmoothRotationActionV2 final : public DefaultActionV2 {
public:
    FIELDS(SmoothRotationActionV2, _rotationPerFrame, _dstFwd)

    SmoothRotationActionV2() : DefaultActionV2("BTree2:SmoothRotationAction") {}

    std::string Info() const override {
        return _dstFwd == Vector3() ? "SmoothRotationActionV2" : "Rotate to " + TextOf(_dstFwd);
    }

    void DrawDebug() override {
        if (HasBot()) DebugDraw::Ray(MiddleOf(Bot()), Direction(), {1, 1, 0, 1});
    }

private:
    /// Starts a turn and succeeds immediately, so the tree continues while the bot turns. But if the bot is still
    /// turning because of an earlier run, starts no other turn, and waits for the end of this one in `Update`.
    void Execute() override {
        const bool isTurning = Bot().smoothRotateComponent() != nullptr;
        if (isTurning) return;

        const bool mayTurn = IsOnFoot() && Bot().isAI() && !Context().CheckActionState(AIActionState::BanRotation);
        const Vector3 direction = mayTurn ? Direction() : Vector3();
        // If there is no direction, `Angle` returns 0, so the bot doesn't turn.
        if (Angle(FacingOf(Bot()), direction) > 0) {
            auto& turn = need(Bot().AddComponent<SmoothRotateComponent>(), "turn of a bot");
            turn.DstFwd = direction;
            turn.RotatePerFrame = _rotationPerFrame;
        }
        Succeed();
    }

    void Update() override {
        // The component is removed at the end of the turn.
        if (!Bot().smoothRotateComponent()) Succeed();
    }

    /// Returns the direction to turn to; zero if there is none.
    Vector3 Direction() const {
        if (!Context().CheckActionState(AIActionState::AimEnemy)) return Context().nextPosition - Position();
        const GameEntity* target = Context().target.Get();
        if (!target || !target->transformComponent()) return {};
        return MiddleOf(*target) - MiddleOf(Bot());
    }

    int32_t _rotationPerFrame = 4;
    /// Only shown in the debug text returned by `Info`.
    Vector3 _dstFwd;
};

}  // namespace

REGISTER_NODE(FireintheHoleV2)
REGISTER_NODE(StopWeaponFireV2)
REGISTER_NODE(AimatTargetV2)
REGISTER_NODE(SmoothRotationActionV2)

}  // namespace Quillory
