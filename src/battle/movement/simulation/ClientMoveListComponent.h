#pragma once

#include <vector>

#include "battle/movement/Move.h"
#include "ecs/world/BattleCallbacks.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The local player's moves that the server hasn't confirmed yet, oldest first. Only used in the new sync mode (see
/// docs/movement.md).
class ClientMoveListComponent final : public IComponent, public IBattleCallbacks {
public:
    ClientMoveListComponent();
    ~ClientMoveListComponent() override;

    bool EnablePosDeltaCompression = false;
    SharedMove LastSentMoveCmd;
    /// The last command that was sent; null before the first.
    std::unique_ptr<PbProtocol::UserCmdFull> LastUserCmd;
    /// Timestamp of the last move that was dropped without being confirmed; 0 if there is none.
    float LastDropedMoveTimeStamp = 0;
    int32_t CurrentMergeID = 1;
    /// The rotation last known to other clients, from the player's last move or from a later spawn or teleport.
    Quaternion LastSharedRotation;

    int32_t GetMoveCount() const { return static_cast<int32_t>(m_kMoves.size()); }
    bool HasMoves() const { return !m_kMoves.empty(); }
    SharedMove GetMoveAt(int32_t index) const { return m_kMoves.at(static_cast<size_t>(index)); }
    void SetMove(int32_t index, SharedMove move) { m_kMoves.at(static_cast<size_t>(index)) = std::move(move); }
    /// Returns the oldest move, despite the name.
    SharedMove GetLatestMove() const { return GetMoveAt(0); }
    /// Returns the timestamp of the newest move, in seconds.
    float LastMoveTimeStamp() const { return m_fLastMoveTimestamp; }
    float GetLastMoveTimestamp() const { return m_fLastMoveTimestamp; }

    /// Adds a move that was created elsewhere, for example by a jump pad. Does nothing if it is already in the list.
    void AddMove(const SharedMove& pendingMove);
    /// Adds a new move that takes one logic frame. Its added velocity and skill speed are cleared if its type doesn't
    /// use them.
    SharedMove AddMove(Move move);
    /// Adds a move for a step in which the player is in the air and there is no input.
    SharedMove AddServerSimCmd(float fTimestamp, const Quaternion& kRot);
    /// Removes the moves that the server has processed. Returns whether the remaining ones may be replayed, starting at
    /// the server's position. If the list contains a move that can't be replayed, such as a flight, removes all moves
    /// that were sent.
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
