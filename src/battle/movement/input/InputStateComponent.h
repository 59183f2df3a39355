#pragma once

#include <memory>
#include <vector>

#include "battle/movement/Move.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The input for the local player's next move, and the moves waiting to be simulated. Only used in the new sync mode
/// (see docs/movement.md).
class InputStateComponent final : public IComponent {
public:
    /// View direction as Euler angles; zero if the view didn't turn in the last frame.
    Vector3 PendingViewInput;
    PbProtocol::EInputDirType PendingInputDirType = PbProtocol::Normal;
    /// IDs and skill types of the simulated actions started since the last move.
    std::vector<int32_t> ActionTblIds, ActionSkillTypes;
    /// Whether every step creates a move, even without input.
    bool ActiveSimCmdSend = false;
    /// Whether the next step creates a move even if the player stands still. Set after a reconnect, because other
    /// clients may not know the player's position.
    bool IsPositionUnknown = false;
    Vector3 PendingAddVel;
    /// Speed added by a skill. Use `SetPendingSkillSpeed` to set it.
    Vector3 PendingSkillSpeed;
    PbProtocol::ESkillActionType ActiveActionID = PbProtocol::ESAT_Normal;
    /// Whether `PendingSkillSpeed` was sent in a move. The skill that set the speed keeps a pointer to this flag: if it
    /// is true, the skill has to subtract the speed when it ends. `SetPendingSkillSpeed` creates a new flag for each
    /// speed. Null before the first one.
    std::shared_ptr<bool> bPendingSkillSpeedisAddCmd;

    void SetPendingSkillSpeed(const Vector3& speed);
    /// Resets the input after its values were copied to a move.
    void ClearPendingStates();

    /// Returns whether there are moves for the next simulation step.
    bool HasValidMove() const { return !m_kPendingMoves.empty(); }
    void AddPendingMoveCmd(SharedMove move) { m_kPendingMoves.push_back(std::move(move)); }
    /// Returns the moves for the next simulation step, oldest first.
    const std::vector<SharedMove>& GetPendingMoves() const { return m_kPendingMoves; }
    void ClearPendingMove() { m_kPendingMoves.clear(); }

    /// Returns whether there are moves that were caused by the scene, for example by a jump pad. They are executed
    /// after the next move from the player's input.
    bool HasValidInsertMove() const { return !m_kPendingInsertMoves.empty(); }
    void AddPendingInsertMoveCmd(SharedMove move) { m_kPendingInsertMoves.push_back(std::move(move)); }
    const std::vector<SharedMove>& GetPendingInsertMoves() const { return m_kPendingInsertMoves; }
    void ClearPendingInsertMove() { m_kPendingInsertMoves.clear(); }
    void SortPendingInsertMove();

private:
    std::vector<SharedMove> m_kPendingMoves, m_kPendingInsertMoves;
};

}  // namespace Quillory
