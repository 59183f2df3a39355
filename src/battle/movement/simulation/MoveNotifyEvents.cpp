#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/NotifyEvents.h"
#include "battle/TimeManager.h"
#include "battle/movement/LocalControlComponent.h"
#include "battle/movement/Move.h"
#include "battle/movement/simulation/ClientPredictionSystem.h"
#include "battle/movement/simulation/LocalPlayerSnapshotComponent.h"
#include "battle/movement/sync/WireVectors.h"
#include "core/log/GameDebug.h"

namespace Quillory {

namespace {

/// Returns the local player. Null if another entity is simulated as well.
GameEntity* SimulatedPlayer() {
    const FightGame* battle = GetFightGame();
    if (!battle) return nullptr;
    const auto& simulated = battle->world().GetGroup(Matcher::AllOf<LocalPlayerSnapshotComponent>());
    for (GameEntity& entity : simulated.GetEntities()) {
        if (simulated.count() == 1 && entity.isLocalPlayer()) return &entity;
    }
    return nullptr;
}

/// Returns whether a message must be ignored because it is older than the last one. The moves between the two are no
/// longer in the list, and a replay without them would pull the player back. If the last timestamp is in the future, it
/// was wrong, and the new message is accepted.
bool IsOutdated(float time, const LocalPlayerSnapshotComponent& history) {
    const float progress = history.LastMoveProcessedByServerTimeStamp;
    return time < progress && progress <= TimeManager::GetSimulationTime();
}

/// Called when a message from the server doesn't lead to a correction of the player's position. Also cancels the
/// correction that an earlier message has requested.
void RecordNoCorrection(LocalPlayerSnapshotComponent& history) {
    history.Dirty = false;
    ++history.SkipCorrectionCount;
}

}  // namespace

/// Receives the timestamp up to which the server has processed the player's moves. The message contains no position, so
/// there is nothing to correct.
class UserMoveCmdAckNotifyEvent final : public NotifyEvent<UserMoveCmdAckNotifyEvent> {
    void Handle(const Message* message) override {
        const GameEntity* player = message ? SimulatedPlayer() : nullptr;
        if (!player) return;
        LocalPlayerSnapshotComponent& history = *player->localPlayerSnapshotComponent();
        const float time = ToSeconds(message->timeStamp);
        if (IsOutdated(time, history)) return;
        history.UpdateLastServerProcessedFrame(time);
        // Forget the moves that the server has processed.
        ClientPredictionSystem::SyncClientCmdList(*player);
        RecordNoCorrection(history);
    }
};

/// Receives the timestamp up to which the server has processed the player's moves, and the player's state after these
/// moves in the server's simulation. If the client had a different position at that time, requests a correction, which
/// `ClientPredictionSystem` executes.
class WorldSnapShotSyncNotifyEvent final : public NotifyEvent<WorldSnapShotSyncNotifyEvent> {
    void Handle(const Message* message) override {
        const GameEntity* player = message && message->pos ? SimulatedPlayer() : nullptr;
        if (!player) return;
        LocalPlayerSnapshotComponent& history = *player->localPlayerSnapshotComponent();
        const float time = ToSeconds(message->timeStamp);
        if (IsOutdated(time, history)) return;
        history.UpdateLastServerProcessedFrame(time);

        // During a skill that can't be replayed, such as a flight, only log the difference.
        if (!IsSkillEnablePredictMove(message->skillActionID))
            return GameDebug::Log(history.DiffDataLog(*message, player->Index(), time));

        const SyncStateEntry1P state = StateOf(*message);
        if (history.SearchSyncState(message->timeStamp, state.kPos) ==
            LocalPlayerSnapshotComponent::SyncStateMatchResult::FoundMatch) {
            // Forget the moves that the server has processed.
            ClientPredictionSystem::SyncClientCmdList(*player);
            return RecordNoCorrection(history);
        }

        // The client's position differs by more than 1 mm. Request a correction by setting `Dirty`. While the player
        // isn't allowed to move, for example during a flight from a jump pad, there are no moves that a correction
        // could replay.
        history.SyncedServerActorState = state;
        const auto* control = player->localControlComponent();
        const bool mayCorrect = control && control->MayMove();
        if (mayCorrect) history.Dirty = true;
        else RecordNoCorrection(history);
    }

    /// The message contains distances in millimetres and times in milliseconds.
    static SyncStateEntry1P StateOf(const Message& message) {
        return {.fTimeStamp = ToSeconds(message.timeStamp),
                .kPos = ToVector(FromWire(*message.pos)) * 0.001f,
                // The server doesn't send the rotation, and a correction doesn't change it.
                .kRot = {0, 0, 0, 0},
                .kAddVel = {0, static_cast<float>(message.verticalSpeed) * 0.001f, 0},
                .jumpInAirTime = ToSeconds(message.jumpInAirTime),
                .eActorSimState = static_cast<PbProtocol::EActorSimStateType>(message.actorSimState),
                .bSimulateFreeFall = message.bSimulateFreeFall};
    }
};

REGISTER_NOTIFY_EVENT(UserMoveCmdAckNotifyEvent)
REGISTER_NOTIFY_EVENT(WorldSnapShotSyncNotifyEvent)

}  // namespace Quillory
