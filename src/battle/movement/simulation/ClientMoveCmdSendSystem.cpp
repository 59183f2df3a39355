#include "battle/movement/simulation/ClientMoveCmdSendSystem.h"

#include "battle/BattleHelpers.h"
#include "battle/movement/MovementHelpers.h"
#include "battle/movement/simulation/ClientMoveListComponent.h"
#include "battle/movement/sync/CompressionUtility.h"
#include "battle/movement/sync/WireVectors.h"
#include "ecs/world/GameSystems.h"
#include "engine/time/Time.h"
#include "net/NetworkConnectionCounters.h"
#include "net/Requests.h"

namespace Quillory {

namespace {

/// Layout of a command's `buffIndex`: the lower two bits are `kTwoStepsMask` if the command contains the moves of two
/// steps, otherwise 0. The other bits are the move's `PropertyBufferIndex`.
constexpr int32_t kTwoStepsMask = 1, kPropertyIndexShift = 2;

bool _canMerge(const Move& move) {
    return move.ActiveActionID == PbProtocol::ESAT_Normal && !move.HadCollisionEvent && !move.SyncFlag &&
           move.MergeID <= 0 && move.PropertyBufferIndex <= 0 && move.ExitActionId <= 0 && !move.IsServerSimCmd &&
           move.ViewEuler == Vector3();
}

bool _isMoveStateSame(const Move& a, const Move& b) {
    return a.DirType == b.DirType && a.CurrentActorState == b.CurrentActorState &&
           a.ActiveActionID == b.ActiveActionID && a.CurrentMulVel == b.CurrentMulVel && a.Add_Vel == b.Add_Vel &&
           a.Base_Vel == b.Base_Vel && a.MoveDir == b.MoveDir && a.SkillSpeed == b.SkillSpeed;
}

/// Gives pairs of consecutive moves with the same input and speed a common merge ID. `FillRequest` sends each pair as
/// one command.
void _mergeCmd(ClientMoveListComponent& moves) {
    for (int32_t i = 0; i + 1 < moves.GetMoveCount(); ++i) {
        Move &first = *moves.GetMoveAt(i), &second = *moves.GetMoveAt(i + 1);
        if (_canMerge(first) && _canMerge(second) && _isMoveStateSame(first, second)) {
            first.MergeID = second.MergeID = moves.CurrentMergeID++;
        }
    }
}

void ToHundredths(float x, float y, PbProtocol::svector2& wire) {
    wire.x = ConvertFloat2Int32(x, 100);
    wire.y = ConvertFloat2Int32(y, 100);
}

/// Angles and the joystick's position are sent in hundredths, positions in millimetres. `Forward` is already in
/// thousandths.
void FillUserCmd(const Move& move, PbProtocol::UserCmd& command) {
    // `CompressSkillState` truncates types above 63. This check ignores 64, but no type has this value.
    if (const int32_t type = move.ActiveActionID; type > 64) {
        Debug::LogError("If SkillActionType > 64 will be truncated!!!,Current Value = {0}", type);
    }
    const Vector3 angles = move.Rot.EulerAngles();
    ToHundredths(angles.x, angles.y, command.actorEulerRot.Make());
    command.timeStamp = ToMilliseconds(move.Timestamp);
    ToHundredths(move.MoveDir.x, move.MoveDir.y, command.moveDir.Make());
    command.skillState = CompressionUtility::CompressSkillState(move.ActiveActionID, move.DirType, move.ExitActionId);
    // The lower bits are 0, because the command contains a single step.
    command.buffIndex = move.PropertyBufferIndex << kPropertyIndexShift;
    ToWire(move.Forward, command.forward.Make());
    constexpr float kMillimetres = 1000;
    ToWire(ToUnits(move.ClientSimPos, kMillimetres), command.clientSimPos.Make());
    // The command contains absolute values, not the differences from the last command.
    command.deltaCompressDisable = true;
    command.isConfirmReset = move.isConfirmReset;
}

/// Merges the last two commands: copies the view direction, time and position of the second to the first, and removes
/// the second. `buffIndex` then marks the first as a command for two steps.
void _mergeCmdForSend(RecordList<PbProtocol::UserCmd>& commands) {
    const size_t last = commands.size() - 1;
    PbProtocol::UserCmd& both = commands[last - 1];
    both.actorEulerRot = commands[last].actorEulerRot;
    both.timeStamp = commands[last].timeStamp;
    both.clientSimPos = commands[last].clientSimPos;
    const int32_t propertyBufferIndex = both.buffIndex >> kPropertyIndexShift;
    both.buffIndex = CompressionUtility::CompressBuffIndexAndFixFrameMask(propertyBufferIndex, kTwoStepsMask);
    commands.RemoveAt(last);
}

}  // namespace

ClientMoveCmdSendSystem::ClientMoveCmdSendSystem()
    : CommonSystem(Matcher::AllOf<ClientMoveListComponent, VelocityComponent, TransformComponent>()) {}

void ClientMoveCmdSendSystem::FixedExecute() {
    if (!IsNewSyncMode()) return;
    // Send a request in every second step: `STATS_UPDATE_TIME` is longer than one step, but shorter than two.
    const bool isRequestDue = m_fElapsedTime >= STATS_UPDATE_TIME;
    if (isRequestDue) m_fElapsedTime = 0;
    m_fElapsedTime += Time::FixedDeltaTime();
    if (!isRequestDue) return;

    for (GameEntity& entity : GetEntities()) {
        ClientMoveListComponent& moves = *entity.clientMoveListComponent();
        if (HasState(entity, State::Dead) || !moves.HasMoves()) continue;
        auto request = ProtoFactory::Get<PbProtocol::C2BattleMoveCmdReq>();
        FillRequest(moves, m_bEnableCmdMerge, *request);
        if (request->moveList.size() == 0) continue;
        NetManager::Instance().counters().moveCmdOut += static_cast<int>(request->moveList.size());
        Send(std::move(request));
    }
}

void ClientMoveCmdSendSystem::FillRequest(ClientMoveListComponent& moves, bool merge,
                                          PbProtocol::C2BattleMoveCmdReq& request) {
    if (merge) _mergeCmd(moves);
    int32_t lastMergeId = 0;
    for (int32_t i = 0; i < moves.GetMoveCount(); ++i) {
        const SharedMove move = moves.GetMoveAt(i);
        const bool wasSent = move->SyncFlag;
        if (wasSent) continue;
        move->SyncFlag = true;

        PbProtocol::UserCmd& command = request.moveList.Add();
        FillUserCmd(*move, command);
        moves.InitLastMoveCmd();
        CopyUserCmd(command, *moves.LastUserCmd);
        moves.LastSentMoveCmd = move;

        // `_mergeCmd` has given two moves in a row the same ID if they only differ in their time. Merge the command
        // with the previous one.
        const bool equalsLastMove = move->MergeID > 0 && move->MergeID == lastMergeId;
        if (equalsLastMove) _mergeCmdForSend(request.moveList);
        lastMergeId = move->MergeID;
    }
}

void ClientMoveCmdSendSystem::CopyUserCmd(const PbProtocol::UserCmd& command, PbProtocol::UserCmdFull& full) {
    full.actorEulerRot = command.actorEulerRot;
    full.timeStamp = command.timeStamp;
    full.moveDir = command.moveDir;
    PbProtocol::SkillState& skill = full.skillState.Make();
    CompressionUtility::DecompressSkillState(command.skillState, skill.actionID, skill.inputDirType,
                                             skill.exitActionId);
    full.buffIndex = command.buffIndex;
    full.forward = command.forward;
    full.clientSimPos = command.clientSimPos;
    full.deltaCompressDisable = command.deltaCompressDisable;
}

REGISTER_SYSTEM(ClientMoveCmdSendSystem)

}  // namespace Quillory
