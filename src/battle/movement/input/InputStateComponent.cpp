#include "battle/movement/input/InputStateComponent.h"

#include <algorithm>

namespace Quillory {

void InputStateComponent::SetPendingSkillSpeed(const Vector3& speed) {
    if (speed != Vector3()) bPendingSkillSpeedisAddCmd = std::make_shared<bool>(false);
    PendingSkillSpeed = speed;
}

void InputStateComponent::ClearPendingStates() {
    ActiveActionID = PbProtocol::ESAT_Normal;
    PendingAddVel = PendingSkillSpeed = PendingViewInput = {};
    ActionTblIds.clear();
    IsPositionUnknown = false;
}

void InputStateComponent::SortPendingInsertMove() {
    std::ranges::sort(m_kPendingInsertMoves, {}, [](const SharedMove& move) { return move->Timestamp; });
}

REGISTER_ENTITY_COMPONENT(InputStateComponent)

}  // namespace Quillory
