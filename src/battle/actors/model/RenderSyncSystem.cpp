#include "assets/pools/AssetPool.h"
#include "battle/ActorHelpers.h"
#include "battle/TimeManager.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/queries/RayQueries.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/math/Numbers.h"
#include "engine/physics/Physics.h"
#include "engine/time/Time.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Makes the visible models of actors smoothly follow their `TransformComponent`, which moves in fixed steps.
class RenderSyncSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    RenderSyncSystem()
        : CommonSystem(Matcher::AllOf<RenderTransformComponent, TransformComponent, StateComponent>()
                           .AnyOf<VelocityComponent, ForwardComponent>()
                           .NoneOf<AIMassAgentComponent>()) {}

    void Execute() override {
        for (GameEntity& entity : GetEntities()) {
            RenderTransformComponent& visual = *entity.renderTransformComponent();
            TransformComponent& transform = *entity.transformComponent();
            if (visual.GetRoot() && transform.GetRoot()) SyncPosition(entity, visual, transform);
        }
    }

private:
    /// Moves and turns the visible model by this frame's part of the way to `transform`, the actor's real position.
    static void SyncPosition(const GameEntity& entity, RenderTransformComponent& visual,
                             TransformComponent& transform) {
        // Don't use the frame time of `GameCoreSchedule`. At this point, it is still the time of the previous frame.
        const float frame = Time::DeltaTime();
        const float secondsLeft = transform.lerpTime();
        const float fraction = secondsLeft > 1e-5f ? Clamp01(frame / secondsLeft) : 1;
        transform.SetLerpTime(secondsLeft - frame);

        const bool canMove = entity.HasComponent<VelocityComponent>();
        if (canMove) {
            // Hidden models are parked far away from the map, at about this x coordinate. Leave them there.
            constexpr float kParked = AssetPool::OutScreenPosition.x + 1;
            if (visual.GetPosition().x < kParked || transform.GetPosition().x <= kParked) return;

            const Vector3 from = visual.GetPosition();
            Vector3 position = Lerp(from, transform.GetPosition(), fraction);
            if (DiedInAir(entity, from, transform.GetPosition()))
                position.y = HeightOfDead(transform.GetPosition(), from.y, frame);
            visual.SetPosition(position);
        }

        if (const auto facing = TargetFacing(entity, visual, transform))
            visual.SetForward(Rotated(entity, visual.GetForward(), *facing, fraction, frame));
    }

    static Vector3 Rotated(const GameEntity& entity, const Vector3& from, const Vector3& to, float fraction,
                           float frame) {
        // The player turns their own actor in every frame. Don't interpolate: the camera is attached to the model and
        // would shake.
        if (entity.isLocalPlayer() && !entity.isAI()) return to;
        if (!entity.isAI() && ActorTypeOf(entity) != PbProtocol::EActorType_Role) return Slerp(from, to, fraction);
        // Bots and other players may turn around instantly. Limit their turn speed, so that objects attached to them
        // don't jump. In frames shorter than `kReferenceFrame`, bots also turn by a smaller fraction, so that they
        // don't aim faster at high frame rates.
        return RotatedHorizontally(
            from, to, entity.isAI() ? std::min(fraction, frame / TimeManager::kReferenceFrame) : fraction, frame);
    }

    static Vector3 RotatedHorizontally(const Vector3& from, const Vector3& to, float fraction, float frame) {
        constexpr float kDegreesPerSecond = 600;
        const float yaw = Quaternion::LookRotation(from).EulerAngles().y;
        const float turn = DeltaAngle(yaw, Quaternion::LookRotation(to).EulerAngles().y) * fraction;
        const float maxTurn = kDegreesPerSecond * frame;
        return Quaternion::Euler(0, yaw + std::clamp(turn, -maxTurn, maxTurn), 0) * Vector3::Forward();
    }

    /// Returns whether a player died during a jump. The `TransformComponent` of such a player stays in the air until
    /// the player is revived, but the visible model must fall to the ground. Returns false if a jump pad launched the
    /// player. In this case, both keep flying.
    static bool DiedInAir(const GameEntity& entity, const Vector3& visualPos, const Vector3& logicPos) {
        return HasState(entity, State::Dead) && ActorTypeOf(entity) == PbProtocol::EActorType_Role &&
               std::hypot(visualPos.x - logicPos.x, visualPos.z - logicPos.z) < 0.01f;
    }

    /// Returns the new height of a dead player's visible model, which falls to the ground. If there is no ground below,
    /// returns the height of the player's `TransformComponent`.
    static float HeightOfDead(const Vector3& logicPos, float visualHeight, float frame) {
        RaycastHit ground;
        IsOnGrounded(logicPos, ground);
        if (!ground.collider || ground.point.y >= logicPos.y) return logicPos.y;
        constexpr float kFirstStep = 0.02f;
        const float fallen = std::max(0.0f, logicPos.y - visualHeight) + kFirstStep;
        const float speed = std::sqrt(-2 * Physics::Gravity().y * fallen);
        return std::max(ground.point.y, std::min(visualHeight, logicPos.y) - speed * frame);
    }

    /// Returns the direction that the model should face. Empty if something else controls its rotation.
    static std::optional<Vector3> TargetFacing(const GameEntity& entity, const RenderTransformComponent& visual,
                                               const TransformComponent& transform) {
        const auto* forward = entity.forwardComponent();
        if (!forward) return transform.GetForward();

        const bool isTurnedByAction = visual.modelState != RenderModelState::Normal;
        if (isTurnedByAction) return std::nullopt;

        const auto* actor = entity.actorDataComponent();
        const bool isInteractionItem = actor && actor->actorType == PbProtocol::EActorType_SceneInteractionItem;
        if (entity.isLocalPlayer() || isInteractionItem) {
            // While the player follows a teammate through the air, `BattleRoyaleFollowSystem` turns the model.
            if (entity.stateComponent()->HaveState(State::Follow)) return std::nullopt;
            return transform.GetForward();
        }

        // The local player has locked on to this actor, or an action holds its direction.
        if (visual.isLock) return std::nullopt;
        // The models of other actors stay upright, even if the actors look up or down.
        return Quaternion::Euler(0, forward->GetEulerAngle().y, 0) * Vector3::Forward();
    }
};

REGISTER_SYSTEM(RenderSyncSystem)

}  // namespace Quillory
