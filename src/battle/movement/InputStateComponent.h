#pragma once

#include <vector>

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// What the next move command of the local player carries.
class InputStateComponent final : public IComponent {
public:
    /// The simulated actions that were sent since the last command.
    std::vector<int32_t> ActionTblIds;
    Vector3 PendingAddVel;
    Vector3 PendingSkillSpeed;
    PbProtocol::ESkillActionType ActiveActionID = PbProtocol::ESAT_Normal;
};

}  // namespace Quillory
