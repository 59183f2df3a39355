#pragma once

#include <memory>

#include "battle/movement/Vector3Int.h"
#include "engine/math/Quaternion.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// One fixed step of the local player in the new sync mode: what he wanted, and where it took him.
struct Move {
    /// The stick: sideways and forward.
    Vector2 MoveDir;
    PbProtocol::ESkillActionType ActiveActionID = PbProtocol::ESAT_NONE;
    /// When the step was, in seconds of the simulation clock, by which the server names it; and its length in seconds.
    float Timestamp = 0, DeltaTime = 0;
    /// Whether the move was sent; was replayed; was put into the move list.
    bool SyncFlag = false, PredictPlay = false, Add2MoveList = false;
    Vector3 Add_Vel, Base_Vel, SkillSpeed;
    /// The facing in Euler angles, if the view has turned.
    Vector3 ViewEuler;
    bool isConfirmReset = false;
    PbProtocol::EInputDirType DirType = PbProtocol::Normal;
    Quaternion Rot;
    int32_t PropertyBufferIndex = 0;
    /// The actions started in this step, packed; of an exit, the one that ends.
    int32_t ExitActionId = 0;

    /// What the step's first run has given: base velocity in thousandths, speed, place reached, a wall or ceiling met.
    Vector3Int Forward;
    Vector3 CurrentMulVel;
    PbProtocol::EActorSimStateType CurrentActorState = PbProtocol::EASST_Normal;
    Vector3 ClientSimPos;
    bool HadCollisionEvent = false;

    /// The number of the command in which the move goes out together with its neighbour; 0 for none.
    int32_t MergeID = 0;
    /// Whether the move was made in the air.
    bool IsServerSimCmd = false;
};

/// The queue of the simulation and the move list hold the same move.
using SharedMove = std::shared_ptr<Move>;

/// Shares a move, in the place of one that nobody holds any more, if there is one.
SharedMove ShareMove(const Move& move);

/// Whether moves of this kind can be replayed on top of a state of the server.
constexpr bool IsSkillEnablePredictMove(int32_t actionType) {
    return actionType == PbProtocol::ESAT_Normal || actionType == PbProtocol::ESAT_Jump ||
           actionType == PbProtocol::ESAT_JumpAndFloat;
}

}  // namespace Quillory
