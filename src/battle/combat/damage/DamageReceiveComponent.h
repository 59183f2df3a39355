#pragma once

#include <vector>

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Damage that was reported since the last fixed step, oldest first. Attached to the scene entity.
class DamageReceiveComponent final : public IComponent {
public:
    struct Damage {
        int32_t srcIndex, desIndex, weaponOrSkillId, damage, part, damageType;
    };

    std::vector<Damage> damageDatas;

    void SetData(const PbProtocol::DamageData& record);
};

}  // namespace Quillory
