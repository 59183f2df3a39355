#include "battle/AISwitchComponent.h"
#include "battle/ActorHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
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
        if (!player->weaponComponent()) return "FireIntheHole[Failed][NoWeapon]";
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
    enum Code { NoMesh = 1, Rejected = 2, Arrived = 5, Firing = 6, TargetLost = 7, TargetWithoutModel = 9 };

    void Execute() override {
        if (!player->weaponComponent() || !Agent()) return End(false);
        if (!AISwitches().CanShoot) Context().target = nullptr;
        const GameEntity* target = Context().target.Get();
        if (target) {
            Face(*target);
            bCannotShoot = !Fire(*target);
            if (!bCannotShoot) lastShootTime = Time::FixedNow();
            PointWeapon(*target);
        }
        if (!target || bCannotShoot) {
            AIUtilities::CeaseFire(Bot(), *entity.Get());
            return End(false);
        }
        if (!bRandomMove) End(true);
    }

    void Update() override {
        const GameEntity* target = Context().target.Get();
        const bool hitByAnother = target && Context().attackIndex != -1 && Context().attackIndex != ActorIndex(*target);
        if (ElapsedTime() > 3 || hitByAnother || !Agent()) return End(false);
        if (!AIUtilities::CheckCurrentTargetState(target)) return Finish(TargetLost, true);
        if (!target->transformComponent()->GetRoot()) return Finish(TargetWithoutModel, true);
        if (!bRunToPosition && !ChooseSpot(*target)) return;

        const NavMeshAgent& agent = *Agent();
        if (agent.HasPath()) {
            if (!RunOn(*target)) return End(false);
        } else if (!agent.PathPending() && agent.RemainingDistance() <= 0.1f) {
            bRunToPosition = false;
            return Finish(Arrived, true);
        }
        FaceToTarget(*target);
        code = Firing;
    }

    void Finish(Code outcome, bool success) {
        code = outcome;
        End(success);
    }

    void Face(const GameEntity& target) const {
        AIUtilities::Face2Position({}, PositionOf(target) - Position(), Bot(), IndexOf<SmoothRotateComponent>, true);
    }

    bool Fire(const GameEntity& target) const {
        return AIUtilities::Fire2Enemy(&target, Bot(), ShootDistance(), *entity.Get());
    }

    void PointWeapon(const GameEntity& target) const {
        Vector3& angles = player->weaponComponent()->shootDir;
        if (face2EnemyPosOffset != Vector3())
            angles = Quaternion::LookRotation(PositionOf(target) + face2EnemyPosOffset - Position()).EulerAngles();
        else if (player->forwardComponent()) angles = player->forwardComponent()->GetEulerAngle();
    }

    bool ChooseSpot(const GameEntity& target) {
        const Vector3 position = PositionOf(target);
        const Vector3 destination = Row() ? AIUtilities::GetNextPostion(position, Position(), *Row(), true) : position;
        Vector3 kRandomCirclePos;
        if (!AIUtilities::SamplePostionInNavMesh(destination, 3, kRandomCirclePos)) code = NoMesh;
        else if (!Agent()->SetDestination(kRandomCirclePos)) Finish(Rejected, false);
        else bRunToPosition = true;
        return bRunToPosition;
    }

    /// Makes the bot continue to run along its path. Returns false if the bot isn't allowed to move.
    bool RunOn(const GameEntity& target) const {
        Agent()->isStopped = false;
        if (const auto* velocity = player->velocityComponent()) {
            SetVelocityTowards(Bot(), MayWalk(Bot()) ? PositionOf(target) : Position());
            if (!MayWalk(Bot())) return false;
            Agent()->speed = velocity->GetRealSpeed();
        }
        Context().nextPosition = PositionOf(target);
        Context().isNextPosition = true;
        return true;
    }

    void FaceToTarget(const GameEntity& target) {
        player->RemoveComponent<SmoothRotateComponent>();
        Face(target);
        if (shootInterval > 0 && lastShootTime != 0 && Time::FixedNow() - lastShootTime <= shootInterval) return;
        Fire(target);
        if (shootInterval > 0) lastShootTime = Time::FixedNow();
    }

    bool bRandomMove = true;
    Vector3 face2EnemyPosOffset;
    /// Minimum time between shots while running, in seconds.
    float shootInterval = 0;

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
    void Execute() override {
        if (player->weaponComponent()) AIUtilities::CeaseFire(Bot(), *entity.Get());
    }

    void Update() override {
        if (!AIUtilities::Fire2Enemy(Context().target.Get(), Bot(), fShootDistance, *entity.Get())) Execute();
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
            return End(false);
        }
        if (!player->weaponComponent()) return End(false);
        Context().SetActionState(AIActionState::AimEnemy);
        End(true);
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
    void Execute() override {
        if (player->smoothRotateComponent()) return;
        const bool mayTurn = IsOnFoot() && player->isAI() && !Context().CheckActionState(AIActionState::BanRotation);
        const Vector3 direction = mayTurn ? Direction() : Vector3();
        if (Angle(FacingOf(Bot()), direction) > 0) {
            auto& turn = need(player->AddComponent<SmoothRotateComponent>(), "turn of a bot");
            turn.DstFwd = direction;
            turn.RotatePerFrame = _rotationPerFrame;
        }
        End(true);
    }

    void Update() override {
        if (!player->smoothRotateComponent()) End(true);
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
