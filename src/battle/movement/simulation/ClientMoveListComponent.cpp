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
    if (std::exchange(pendingMove->Add2MoveList, true)) return;
    m_kMoves.push_back(pendingMove);
    LastSharedRotation = pendingMove->Rot;
    if (pendingMove->Timestamp < m_fLastMoveTimestamp) {
        return Debug::LogError("PendingMove TimeStamp is older than current movelist timestamp!");
    }
    m_fLastMoveTimestamp = pendingMove->Timestamp;
}

SharedMove ClientMoveListComponent::AddMove(Move parts) {
    using namespace PbProtocol;
    using enum TimeManager::NewSyncFixedUpdateMode;
    const ESkillActionType type = parts.ActiveActionID;
    if (type > ESAT_Normal) TimeManager::ChangeLogicFrameTime(type == ESAT_ExitSkillSim ? NormalMode : SkillMode);

    const bool takesAddVel = type == ESAT_Land || type == ESAT_FlyDirection || type == ESAT_Jump ||
                             type == ESAT_SuperJump || type == ESAT_JumpAndFloat;
    const bool takesSkillSpeed = type == ESAT_ExitSkillSim || type == ESAT_SkillSpeed || type == ESAT_SuperJump;
    if (!takesAddVel) parts.Add_Vel = {};
    if (!takesSkillSpeed) parts.SkillSpeed = {};
    if (type != ESAT_ExitSkillSim && type != ESAT_Confirm) LastSharedRotation = parts.Rot;
    parts.DeltaTime = TimeManager::LogicFrameDeltaTime();
    parts.Add2MoveList = true;
    m_fLastMoveTimestamp = parts.Timestamp;
    return m_kMoves.emplace_back(ShareMove(parts));
}

SharedMove ClientMoveListComponent::AddServerSimCmd(float fTimestamp, const Quaternion& kRot) {
    return AddMove(
        Move{.ActiveActionID = PbProtocol::ESAT_Normal, .Timestamp = fTimestamp, .Rot = kRot, .IsServerSimCmd = true});
}

bool ClientMoveListComponent::RemoveProcessedMoves(float inLastMoveProcessedOnServerTimestamp) {
    // Returns the move's timestamp as it comes back from the server. It is sent in whole milliseconds, and may come
    // back slightly changed if the game has been running for more than an hour.
    const auto echoed = [](const SharedMove& move) { return RoundTimeStamp(move->Timestamp); };
    auto kept = std::ranges::find_if(m_kMoves, [&](const SharedMove& move) {
        return !move->SyncFlag || echoed(move) > inLastMoveProcessedOnServerTimestamp;
    });
    const bool replayable = std::all_of(
        kept, m_kMoves.end(), [](const SharedMove& move) { return IsSkillEnablePredictMove(move->ActiveActionID); });
    for (; !replayable && kept != m_kMoves.end() && (*kept)->SyncFlag; ++kept) LastDropedMoveTimeStamp = echoed(*kept);
    m_kMoves.erase(m_kMoves.begin(), kept);
    return replayable &&
           (LastDropedMoveTimeStamp == 0 || LastDropedMoveTimeStamp < inLastMoveProcessedOnServerTimestamp);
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
