#include "battle/movement/simulation/ClientMoveListComponent.h"

#include <algorithm>

#include "battle/SyncRounding.h"
#include "battle/TimeManager.h"
#include "core/log/GameDebug.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

ClientMoveListComponent::ClientMoveListComponent() = default;
ClientMoveListComponent::~ClientMoveListComponent() = default;

void ClientMoveListComponent::AddMove(const SharedMove& pendingMove) {
    const bool isAlreadyInList = pendingMove->Add2MoveList;
    if (isAlreadyInList) return;
    pendingMove->Add2MoveList = true;
    m_kMoves.push_back(pendingMove);
    LastSharedRotation = pendingMove->Rot;
    // Report a move that comes too late, but keep it: it is executed and sent like the others.
    if (pendingMove->Timestamp < m_fLastMoveTimestamp) {
        return Debug::LogError("PendingMove TimeStamp is older than current movelist timestamp!");
    }
    m_fLastMoveTimestamp = pendingMove->Timestamp;
}

SharedMove ClientMoveListComponent::AddMove(Move move) {
    using namespace PbProtocol;
    using enum TimeManager::NewSyncFixedUpdateMode;
    const ESkillActionType type = move.ActiveActionID;

    // Report whether a skill controls the movement from now on. All types above `ESAT_Normal` count as skills. At
    // present, this has no effect, because all steps have the same length.
    if (type == ESAT_ExitSkillSim) TimeManager::ChangeLogicFrameTime(NormalMode);
    else if (type > ESAT_Normal) TimeManager::ChangeLogicFrameTime(SkillMode);

    // Several skills may have set velocities since the last move. The type, which comes from the latest skill, decides
    // which of them apply.
    const bool usesAddedVelocity = type == ESAT_Land || type == ESAT_FlyDirection || type == ESAT_Jump ||
                                   type == ESAT_SuperJump || type == ESAT_JumpAndFloat;
    if (!usesAddedVelocity) move.Add_Vel = {};
    const bool usesSkillSpeed = type == ESAT_ExitSkillSim || type == ESAT_SkillSpeed || type == ESAT_SuperJump;
    if (!usesSkillSpeed) move.SkillSpeed = {};

    // Moves of these two types only notify the server: that a skill has ended, or that new properties of the player
    // have arrived. Their rotation isn't set.
    const bool hasRotation = type != ESAT_ExitSkillSim && type != ESAT_Confirm;
    if (hasRotation) LastSharedRotation = move.Rot;

    move.DeltaTime = TimeManager::LogicFrameDeltaTime();
    move.Add2MoveList = true;
    m_fLastMoveTimestamp = move.Timestamp;
    return m_kMoves.emplace_back(ShareMove(move));
}

SharedMove ClientMoveListComponent::AddServerSimCmd(float fTimestamp, const Quaternion& kRot) {
    return AddMove(
        Move{.ActiveActionID = PbProtocol::ESAT_Normal, .Timestamp = fTimestamp, .Rot = kRot, .IsServerSimCmd = true});
}

bool ClientMoveListComponent::RemoveProcessedMoves(float inLastMoveProcessedOnServerTimestamp) {
    // Returns the move's timestamp as it comes back from the server. It is sent in whole milliseconds, and may come
    // back slightly changed if the game has been running for more than an hour.
    const auto echoed = [](const SharedMove& move) { return RoundTimeStamp(move->Timestamp); };
    const auto wasSent = [](const SharedMove& move) { return move->SyncFlag; };
    auto firstKept = std::ranges::find_if(m_kMoves, [&](const SharedMove& move) {
        return !wasSent(move) || echoed(move) > inLastMoveProcessedOnServerTimestamp;
    });
    const bool areAllReplayable = std::all_of(firstKept, m_kMoves.end(), [](const SharedMove& move) {
        return IsSkillEnablePredictMove(move->ActiveActionID);
    });
    if (!areAllReplayable) {
        // There will be no replay, so drop all moves that were sent, even if the server hasn't processed them yet.
        while (firstKept != m_kMoves.end() && wasSent(*firstKept)) {
            LastDropedMoveTimeStamp = echoed(*firstKept);
            ++firstKept;
        }
    }
    m_kMoves.erase(m_kMoves.begin(), firstKept);

    // Dropped moves would be missing in later replays, until the server has processed a move after them.
    const bool wereMovesDropped = LastDropedMoveTimeStamp != 0;
    const bool areDroppedMovesMissing =
        wereMovesDropped && LastDropedMoveTimeStamp >= inLastMoveProcessedOnServerTimestamp;
    return areAllReplayable && !areDroppedMovesMissing;
}

void ClientMoveListComponent::InitLastMoveCmd() {
    if (LastUserCmd) return;
    LastUserCmd = std::make_unique<PbProtocol::UserCmdFull>();
    LastUserCmd->actorEulerRot.Make();
    LastUserCmd->moveDir.Make();
    LastUserCmd->skillState.Make();
    LastUserCmd->forward.Make();
    LastUserCmd->clientSimPos.Make();
}

void ClientMoveListComponent::InternalDestroy() {
    GameDebug::Cleanup();
}

REGISTER_ENTITY_COMPONENT(ClientMoveListComponent)

}  // namespace Quillory
