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
    /// Seconds of the simulation clock, by which the server names the step, and its length.
    float Timestamp = 0, DeltaTime = 0;
    /// It was sent; replayed; put into the move list.
    bool SyncFlag = false, PredictPlay = false, Add2MoveList = false;
    Vector3 Add_Vel, Base_Vel, SkillSpeed;
    /// The facing, if the view has turned.
    Vector3 ViewEuler;
    bool isConfirmReset = false;
    PbProtocol::EInputDirType DirType = PbProtocol::Normal;
    Quaternion Rot;
    int32_t PropertyBufferIndex = 0;
    /// The actions started in this step, packed; of an exit, the one that ends.
    int32_t ExitActionId = 0;

    /// Of its first run: the base velocity in thousandths, the speed, the place reached, a wall or ceiling met.
    Vector3Int Forward;
    Vector3 CurrentMulVel;
    PbProtocol::EActorSimStateType CurrentActorState = PbProtocol::EASST_Normal;
    Vector3 ClientSimPos;
    bool HadCollisionEvent = false;

    /// Shared with the neighbour with which it goes out as one command; 0 for none.
    int32_t MergeID = 0;
    /// Made in the air.
    bool IsServerSimCmd = false;
};

/// The queue of the simulation and the move list hold the same move.
using SharedMove = std::shared_ptr<Move>;

/// In the place of one that nobody holds any more, if there is one.
SharedMove ShareMove(const Move& move);

/// Whether moves of this kind can be replayed on top of a state of the server.
constexpr bool IsSkillEnablePredictMove(int32_t actionType) {
    return actionType == PbProtocol::ESAT_Normal || actionType == PbProtocol::ESAT_Jump ||
           actionType == PbProtocol::ESAT_JumpAndFloat;
}

}  // namespace Quillory
