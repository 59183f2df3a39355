#include "battle/movement/simulation/SkillStateModifierLocator.h"

#include "battle/TimeManager.h"
#include "battle/movement/MovementHelpers.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/movement/input/InputStateComponent.h"
#include "battle/movement/simulation/ClientMoveListComponent.h"

namespace Quillory {

namespace SkillStateModifierLocator {

namespace {

using enum ProcessMoveCmdStatus;

/// A move, and the player's components that the move changes.
struct SkillStateModifier {
    GameEntity& entity;
    Move& move;
    /// Whether the move is being replayed.
    bool bPredict;
    RigibodyComponent& body;
    VelocityComponent& velocity;
    InputStateComponent& input;

    /// Makes the move's type the player's type of movement. Ends a jump.
    void SetTypeOfMovement() { CheckActorActiveSkillAction(entity, move.ActiveActionID); }

    /// From now on, every step creates a move, even without input.
    void ActivateSkillAction() {
        SetTypeOfMovement();
        input.ActiveSimCmdSend = true;
    }

    void Launch() {
        velocity.SetAdd_velocity(move.Add_Vel);
        body.SimulateFreeFall = true;
        input.ActiveSimCmdSend = true;
    }

    /// A replay uses the speed that the player had when the move was first executed. Afterwards, the caller restores
    /// the current speed.
    void Normal() {
        if (!bPredict) {
            move.CurrentMulVel = velocity.Multiply_velocity();
        } else if (move.CurrentMulVel != Vector3()) {
            velocity.PredictTmpMultiply_velocity = velocity.Multiply_velocity();
            velocity.SetMultiply_velocity(move.CurrentMulVel);
        }
    }

    /// Starts the flight from a jump pad. `Base_Vel` is in metres per second. `VelocityComponent` multiplies it by the
    /// player's speed, so divide it by this speed first.
    void JumpBoard() {
        SetTypeOfMovement();
        velocity.InAirTime = 0;
        body.SimulateFreeFall = true;
        velocity.SetAdd_velocity(move.Add_Vel);
        for (const int axis : {0, 2}) {
            const float speed = velocity.Multiply_velocity()[axis];
            move.Base_Vel[axis] = speed == 0 ? 0 : move.Base_Vel[axis] / speed;
        }
        velocity.SetBase_velocity(move.Base_Vel);
    }

    void Fly() {
        body.ActorSimState = PbProtocol::EASST_Fly;
        body.ActiveActionId = move.ActiveActionID;
        Launch();
    }

    void SkillSpeed() {
        ActivateSkillAction();
        velocity.SetSkill_velocity(velocity.Skill_velocity() + move.SkillSpeed);
    }

    void Jump() {
        const bool isFlying = body.ActorSimState == PbProtocol::EASST_Fly;
        // A jump during a flight doesn't end the flight, so the flight stays the player's type of movement.
        if (!isFlying) {
            body.ActiveActionId = move.ActiveActionID;
            velocity.InAirTime = move.DeltaTime;
        }
        Launch();
        // A replay repeats an earlier jump. Don't change the current state, because the player may have landed since.
        if (!bPredict && HasState(entity, State::OnGrounded)) SwapState(entity, State::OnGrounded, State::Jump);
    }

    void SuperJump() {
        SkillSpeed();
        Launch();
        velocity.InAirTime = move.DeltaTime;
    }

    void JumpAndFloat() {
        ActivateSkillAction();
        Fly();
        body.SimulateFreeFall = move.Add_Vel != Vector3();
    }
};

}  // namespace

ProcessMoveCmdStatus ProcessMoveCmd(GameEntity& entity, Move& pendingMove, bool bPredict) {
    auto* body = entity.rigibodyComponent();
    auto* velocity = entity.velocityComponent();
    auto* input = entity.inputStateComponent();
    if (!body || !velocity || !input) return PMCS_NORMAL;
    SkillStateModifier modifier{entity, pendingMove, bPredict, *body, *velocity, *input};
    switch (pendingMove.ActiveActionID) {
        case PbProtocol::ESAT_Normal: modifier.Normal(); break;
        // The jump pad determines the base velocity, not the joystick.
        case PbProtocol::ESAT_JumpBoard: modifier.JumpBoard(); return PMCS_SKIP_BASE_VEL;
        case PbProtocol::ESAT_ExitSkillSim:
            // `ExistSkillSim` ended the skill's movement when it created this move. Only a replay has to end it again.
            if (!bPredict) break;
            ClearSkillStates(entity, /*bClearDirType=*/true);
            return PMCS_SKIP_CMD;
        case PbProtocol::ESAT_FreeFall: HandleFreeFall(entity); break;
        // Despite its name, `ESAT_Land` starts a flight, too.
        case PbProtocol::ESAT_Land:
        case PbProtocol::ESAT_FlyDirection: modifier.Fly(); break;
        case PbProtocol::ESAT_SkillSpeed: modifier.SkillSpeed(); break;
        case PbProtocol::ESAT_Jump: modifier.Jump(); break;
        case PbProtocol::ESAT_Transfer: modifier.ActivateSkillAction(); break;
        // Only informs the server (see `ConfirmAppendStatus`). The player doesn't move.
        case PbProtocol::ESAT_Confirm: return PMCS_SKIP_CMD;
        case PbProtocol::ESAT_SuperJump: modifier.SuperJump(); break;
        case PbProtocol::ESAT_JumpAndFloat: modifier.JumpAndFloat(); break;
        default: break;
    }
    return PMCS_NORMAL;
}

void HandleFreeFall(GameEntity& entity) {
    if (auto* body = entity.rigibodyComponent()) body->SimulateFreeFall = true;
    if (auto* velocity = entity.velocityComponent()) {
        velocity->SetAdd_velocity({});
        velocity->InAirTime = TimeManager::LogicFrameDeltaTime();
    }
}

namespace {

/// Makes the player fall from the current position, as if it had only just left the ground.
void RestartFreeFall(GameEntity& entity) {
    HandleFreeFall(entity);
    if (auto* velocity = entity.velocityComponent()) velocity->InAirTime = 0;
}

}  // namespace

void CheckActorActiveSkillAction(GameEntity& entity, PbProtocol::ESkillActionType eActiveID) {
    auto* body = entity.rigibodyComponent();
    if (!body) return;
    const bool wasJumping = body->ActiveActionId == PbProtocol::ESAT_Jump;
    body->ActiveActionId = eActiveID;
    if (wasJumping) RestartFreeFall(entity);
}

void ClearSkillStates(GameEntity& entity, bool bClearDirType) {
    auto* body = entity.rigibodyComponent();
    if (!body) return;
    RestartFreeFall(entity);
    body->ActiveActionId = PbProtocol::ESAT_Normal;
    body->ActorSimState = PbProtocol::EASST_Normal;
    // Discard what skills have set for the next move, and only create moves if there is input.
    if (auto* state = entity.inputStateComponent()) {
        state->ActiveActionID = PbProtocol::ESAT_Normal;
        state->PendingSkillSpeed = state->PendingAddVel = {};
        state->ActiveSimCmdSend = false;
    }
    if (auto* input = entity.inputComponent(); input && bClearDirType) input->MoveType = PbProtocol::Normal;
}

void ExistSkillSim(GameEntity& entity, int32_t exitActionId, bool bClearDirType) {
    ClearSkillStates(entity, bClearDirType);
    auto* moves = entity.clientMoveListComponent();
    if (!moves) return;
    moves->AddMove(Move{.ActiveActionID = PbProtocol::ESAT_ExitSkillSim,
                        .Timestamp = TimeManager::GetSimulationTime(),
                        .ExitActionId = exitActionId});
}

void ConfirmAppendStatus(GameEntity& entity, PbProtocol::ESkillActionType skillActionType,
                         int32_t propertyBufferIndex) {
    auto* moves = entity.clientMoveListComponent();
    if (!moves || !entity.inputStateComponent() || !entity.inputComponent()) return;
    moves->AddMove(Move{.ActiveActionID = skillActionType,
                        .Timestamp = TimeManager::GetSimulationTime(),
                        .PropertyBufferIndex = propertyBufferIndex});
}

}  // namespace SkillStateModifierLocator

}  // namespace Quillory
