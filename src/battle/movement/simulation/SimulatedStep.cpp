#include "battle/movement/simulation/SimulatedStep.h"

#include "battle/SyncRounding.h"
#include "battle/TimeManager.h"
#include "battle/movement/MovementHelpers.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/input/InputStateComponent.h"
#include "battle/movement/simulation/SkillStateModifierLocator.h"

namespace Quillory {

namespace {

/// Distances and speeds up to this value are treated as 0.
constexpr float kNoMotion = 0.00001f;

}  // namespace

SimulatedStep::SimulatedStep(GameEntity& entity, float deltaTime, bool bPredict)
    : entity(entity),
      body(*entity.rigibodyComponent()),
      velocity(*entity.velocityComponent()),
      deltaTime(deltaTime),
      bPredict(bPredict) {}

bool SimulatedStep::SimualtePlayerNormalMove() {
    StartFromVelocity();
    const bool isInAir = std::abs(velocity.Velocity().y) > kNoMotion || body.SimulateFreeFall;
    if (isInAir) delta.y = _computeHeightDelta();
    if (!body.IsUseGravity()) body.SetVelocity({});
    const bool moves = LimitAndNotify();
    if (!moves) return false;

    const float stepHeight = MoveProbes::_handleXZCollision(entity, current, delta);
    result = current + delta;
    // Stop a falling player at the ground or a ceiling. Keep a walking player on the ground.
    if (body.SimulateFreeFall) _handleYSimNormalMove();
    else _handleXZSimNormalMove(stepHeight);
    ApplyResult();
    return isInAir;
}

bool SimulatedStep::SimulatePlayerFly() {
    StartFromVelocity();
    // While flying, the player rises or sinks at this speed. Sinking is constant, but gravity slows down a rise until
    // the player hovers.
    const float climb = velocity.Add_velocity().y;
    const bool landing = climb < 0 && (body.SimulateFreeFall || climb < -kNoMotion);
    if (landing) delta.y = climb * deltaTime;
    if (climb > kNoMotion) delta.y = _computeHeightDeltaFly();
    const bool moves = LimitAndNotify();
    if (!moves) return false;

    MoveProbes::_handleXZCollision(entity, current, delta);
    result = current + delta;
    if (body.SimulateFreeFall || std::abs(delta.y) > 0.001f) _handleYSimFly(landing);
    ApplyResult();
    return true;
}

/// Sets the step to the distance that the player covers at the current velocity.
void SimulatedStep::StartFromVelocity() {
    current = body.GetPosition();
    MoveProbes::_checkOverlapInYDirection(entity, current);
    for (const int axis : {0, 1, 2}) {
        delta[axis] = static_cast<float>(Round4EF(double(deltaTime) * double(velocity.Velocity()[axis])));
    }
    body.moveDir = velocity.Velocity() * deltaTime;
}

/// Returns how far the player rises or falls in this step of a jump or fall, according to the time in the air.
float SimulatedStep::_computeHeightDelta() {
    const auto height = [speed = double(velocity.Add_velocity().y), gravity = double(body.GetRealGravity().y)](
                            double time) { return speed * time + 0.5 * gravity * time * time; };
    const double previousAirTime = velocity.InAirTime;
    velocity.InAirTime += deltaTime;
    return static_cast<float>(height(velocity.InAirTime) - height(previousAirTime));
}

// The player rises more and more slowly, and hovers at the top.
float SimulatedStep::_computeHeightDeltaFly() {
    const float speed = velocity.Add_velocity().y;
    Vector3 slower = velocity.Add_velocity() + body.GetRealGravity() * deltaTime;
    if (slower.y < kNoMotion) {
        slower.y = 0;
        body.SimulateFreeFall = false;
    }
    velocity.SetAdd_velocity(slower);
    return deltaTime * speed;
}

bool SimulatedStep::LimitAndNotify() {
    if (const float limit = MaxHeight(); current.y + delta.y >= limit) delta.y = limit - current.y;
    if (delta == Vector3()) return false;
    if (!bPredict) NotifyLocalPlayerMoving(entity);
    return true;
}

/// Puts a walking player on the ground. If the ground is too far below, the player starts to fall instead.
void SimulatedStep::_handleXZSimNormalMove(float stepHeight) {
    using namespace MoveProbes;
    const Vector3 origin{current.x + delta.x, current.y + (stepHeight != 0 ? stepHeight : STEP_HEIGHT),
                         current.z + delta.z};
    const VerticalHit hit = _CheckVerticalCollisionSphereCast(origin, delta.y == 0 ? -GROUND_CHECK_LEN : delta.y);
    if (hit.surface == HitSurface::Ground) AddHitStatus(entity, PbProtocol::EPhysicsHitType_VerticalBottom);
    const bool isFalling = hit.surface != HitSurface::Ground || hit.point.y - result.y < -STEP_HEIGHT;
    if (isFalling) SkillStateModifierLocator::HandleFreeFall(entity);
    result.y = isFalling ? current.y : hit.point.y;
}

/// Looks for a ceiling above a rising player, or for the ground below.
MoveProbes::VerticalHit SimulatedStep::ProbeInTheAir() const {
    using namespace MoveProbes;
    float reach = delta.y == 0 ? -HEIGHT_PROBE_LEN : std::copysign(UPPER_OFFSET, delta.y);
    if (delta.y < -UPPER_OFFSET) reach = delta.y - Y_CHECK_OFFSET;
    return _CheckVerticalCollisionSphereCast(current + Vector3{0, delta.y > kNoMotion ? UP_CHECK_OFFSET : 0.01f, 0},
                                             reach);
}

/// Ends a jump or fall at the ground, and the rise at a ceiling.
void SimulatedStep::_handleYSimNormalMove() {
    const MoveProbes::VerticalHit hit = ProbeInTheAir();
    if (hit.surface == HitSurface::Ground) _handleHitGround(hit.point.y);
    if (hit.surface != HitSurface::Ceiling) return;
    // From here, the player falls.
    result.y = current.y;
    velocity.SetAdd_velocity({});
    velocity.InAirTime = deltaTime;
    AddHitStatus(entity, PbProtocol::EPhysicsHitType_VerticalTop);
}

/// Stops a flying player at a ceiling or the ground. If `landing` is true, the flight ends at the ground.
void SimulatedStep::_handleYSimFly(bool landing) {
    const MoveProbes::VerticalHit hit = ProbeInTheAir();
    if (hit.surface == HitSurface::Nothing) return;
    result.y = current.y;
    if (hit.surface == HitSurface::Ceiling) {
        velocity.SetAdd_velocity({});
        AddHitStatus(entity, PbProtocol::EPhysicsHitType_VerticalTop);
    } else if (landing) {
        _handleHitGround(hit.point.y);
        SkillStateModifierLocator::ExistSkillSim(entity, /*exitActionId=*/0, /*bClearDirType=*/true);
    }
}

/// Ends a jump, fall or flight on ground of this height.
void SimulatedStep::_handleHitGround(float height) {
    velocity.SetAdd_velocity({});
    velocity.InAirTime = 0;
    auto* input = entity.inputStateComponent();
    // During a jump, every step creates a move. On the ground, only the player's input does.
    const bool endsJump = body.SimulateFreeFall && body.ActiveActionId == PbProtocol::ESAT_Jump;
    if (input && endsJump) input->ActiveSimCmdSend = false;
    TimeManager::ChangeLogicFrameTime(TimeManager::NewSyncFixedUpdateMode::NormalMode);
    body.SimulateFreeFall = false;
    body.ActiveActionId = PbProtocol::ESAT_Normal;
    if (!bPredict && HasState(entity, State::Jump)) {
        SwapState(entity, State::Jump, State::OnGrounded);
        RequestLandingAnimation(entity);
    }
    result.y = height;
    AddHitStatus(entity, PbProtocol::EPhysicsHitType_VerticalBottom);
}

/// Moves the player to the resulting position, unless it is inside an obstacle.
void SimulatedStep::ApplyResult() {
    // Look the component up again: a listener of the movement event may have destroyed the entity.
    auto* transform = entity.transformComponent();
    if (!transform) return;
    const Vector3 position = RoundOffPosition(MoveProbes::_checkColliderOverlap(entity, result) ? current : result);
    body.SetPosition(position);
    transform->SetPosition(position);
}

}  // namespace Quillory
