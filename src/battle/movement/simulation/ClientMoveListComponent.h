#pragma once

#include <vector>

#include "battle/movement/Move.h"
#include "ecs/world/BattleTurns.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The moves of the local player that the server has not confirmed yet, the oldest first. New sync mode only.
class ClientMoveListComponent final : public IComponent, public IBattleTurns {
public:
    ClientMoveListComponent();
    ~ClientMoveListComponent() override;

    bool EnablePosDeltaCompression = false;
    SharedMove LastSentMoveCmd;
    /// The last command that was sent; none before the first.
    std::unique_ptr<PbProtocol::UserCmdFull> LastUserCmd;
    /// The time stamp of the last move that was given up unconfirmed; 0 for none.
    float LastDropedMoveTimeStamp = 0;
    int32_t CurrentMergeID = 1;
    /// How the others see him face: as in his last move, or as he was placed since.
    Quaternion ToldRot;

    int32_t GetMoveCount() const { return static_cast<int32_t>(m_kMoves.size()); }
    bool HasMoves() const { return !m_kMoves.empty(); }
    SharedMove GetMoveAt(int32_t index) const { return m_kMoves.at(static_cast<size_t>(index)); }
    void SetMove(int32_t index, SharedMove move) { m_kMoves.at(static_cast<size_t>(index)) = std::move(move); }
    /// The oldest move, in spite of the name.
    SharedMove GetLatestMove() const { return GetMoveAt(0); }
    /// The time stamp of the newest move, in seconds.
    float LastMoveTimeStamp() const { return m_fLastMoveTimestamp; }
    float GetLastMoveTimestamp() const { return m_fLastMoveTimestamp; }

    /// Adds a move that was made elsewhere, unless it is listed already.
    void AddMove(const SharedMove& pendingMove);
    /// Adds a new move, a logic frame long. Of its added velocity and skill speed it keeps what its kind takes.
    SharedMove AddMove(Move parts);
    /// Adds a step in the air without input.
    SharedMove AddServerSimCmd(float fTimestamp, const Quaternion& kRot);
    /// Drops the moves that the server has passed, and says whether the rest may be replayed.
    bool RemoveProcessedMoves(float inLastMoveProcessedOnServerTimestamp);
    void Clear() { m_kMoves.clear(); }
    void InitLastMoveCmd();

    void OnReconnect(GameEntity&) override { ResetComponent(*this); }
    void InternalDestroy() override;

private:
    std::vector<SharedMove> m_kMoves;
    float m_fLastMoveTimestamp = 0;
};

}  // namespace Quillory
