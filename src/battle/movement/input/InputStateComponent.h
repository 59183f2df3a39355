#pragma once

#include <memory>
#include <vector>

#include "battle/movement/Move.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// What the next move of the local player carries, and the moves that wait for the simulation. New sync mode only.
class InputStateComponent final : public IComponent {
public:
    /// The facing in Euler angles; zero when the view has not turned in the last frame.
    Vector3 PendingViewInput;
    PbProtocol::EInputDirType PendingInputDirType = PbProtocol::Normal;
    /// The simulated actions that were sent since the last move.
    std::vector<int32_t> ActionTblIds, ActionSkillTypes;
    /// Whether every step makes a move, also without input.
    bool ActiveSimCmdSend = false;
    /// Whether the next step makes one though he stands: after a broken link nobody else may know where.
    bool IsPlaceUnknown = false;
    Vector3 PendingAddVel;
    /// The speed that a skill gives, set with `SetPendingSkillSpeed`.
    Vector3 PendingSkillSpeed;
    PbProtocol::ESkillActionType ActiveActionID = PbProtocol::ESAT_Normal;
    /// Whether the last skill speed has gone out in a move, so that it has to be taken back at the skill's end. Each
    /// speed has its own, which its skill keeps; none before the first.
    std::shared_ptr<bool> bPendingSkillSpeedisAddCmd;

    void SetPendingSkillSpeed(const Vector3& speed);
    /// Clears what a move has taken along.
    void ClearPendingStates();

    /// Moves for the next step of the simulation, the oldest first.
    bool HasValidMove() const { return !m_kPendingMoves.empty(); }
    void AddPendingMoveCmd(SharedMove move) { m_kPendingMoves.push_back(std::move(move)); }
    const std::vector<SharedMove>& GetPendingMoves() const { return m_kPendingMoves; }
    void ClearPendingMove() { m_kPendingMoves.clear(); }

    /// Moves that come from the scene; they follow the next sampled one.
    bool HasValidInsertMove() const { return !m_kPendingInsertMoves.empty(); }
    void AddPendingInsertMoveCmd(SharedMove move) { m_kPendingInsertMoves.push_back(std::move(move)); }
    const std::vector<SharedMove>& GetPendingInsertMoves() const { return m_kPendingInsertMoves; }
    void ClearPendingInsertMove() { m_kPendingInsertMoves.clear(); }
    void SortPendingInsertMove();

private:
    std::vector<SharedMove> m_kPendingMoves, m_kPendingInsertMoves;
};

}  // namespace Quillory
