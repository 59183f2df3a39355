#pragma once

#include <memory>

#include "battle/movement/Vector3Int.h"
#include "engine/math/Quaternion.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// One fixed step of the local player: the input and its result. Only used in the new sync mode (see docs/movement.md),
/// in which moves are sent to the server, and replayed when it corrects the position.
struct Move {
    /// Joystick position: x is sideways, y is forward.
    Vector2 MoveDir;
    PbProtocol::ESkillActionType ActiveActionID = PbProtocol::ESAT_NONE;
    /// `Timestamp`: start of the step on the simulation clock. The server uses it to identify the move. `DeltaTime`:
    /// duration of the step. Both are in seconds.
    float Timestamp = 0, DeltaTime = 0;
    /// `SyncFlag`: the move was sent. `PredictPlay`: the move was replayed. `Add2MoveList`: the move was added to the
    /// `ClientMoveListComponent`.
    bool SyncFlag = false, PredictPlay = false, Add2MoveList = false;
    Vector3 Add_Vel, Base_Vel, SkillSpeed;
    /// View direction as Euler angles; zero if the view hasn't turned.
    Vector3 ViewEuler;
    bool isConfirmReset = false;
    PbProtocol::EInputDirType DirType = PbProtocol::Normal;
    Quaternion Rot;
    int32_t PropertyBufferIndex = 0;
    /// IDs of the actions started in this step, packed by `CompressActionId`. If the move ends a skill, this is the ID
    /// of the skill's action instead.
    int32_t ExitActionId = 0;

    /// The following fields are set when the move is first executed, and not changed by replays. `Forward`: base
    /// velocity in thousandths. `CurrentMulVel`: the player's speed. `HadCollisionEvent`: whether a wall or ceiling was
    /// hit.
    Vector3Int Forward;
    Vector3 CurrentMulVel;
    PbProtocol::EActorSimStateType CurrentActorState = PbProtocol::EASST_Normal;
    Vector3 ClientSimPos;
    bool HadCollisionEvent = false;

    /// ID shared by two moves that are sent as one command; 0 if the move is sent on its own.
    int32_t MergeID = 0;
    /// True if the player was in the air when the move was created. Such a move is always sent on its own.
    bool IsServerSimCmd = false;
};

/// Moves are shared between the simulation's queue and the `ClientMoveListComponent`.
using SharedMove = std::shared_ptr<Move>;

/// Copies the move to the heap, reusing the memory of an unused move if possible.
SharedMove ShareMove(const Move& move);

/// Returns whether moves of this type can be replayed after the server has corrected the player's position.
constexpr bool IsSkillEnablePredictMove(int32_t actionType) {
    return actionType == PbProtocol::ESAT_Normal || actionType == PbProtocol::ESAT_Jump ||
           actionType == PbProtocol::ESAT_JumpAndFloat;
}

}  // namespace Quillory
