#include "battle/combat/damage/DamageReceiveComponent.h"

#include "protocol/messages/Battle.h"

namespace Quillory {

void DamageReceiveComponent::SetData(const PbProtocol::DamageData& record) {
    damageDatas.push_back(
        {record.srcIndex, record.desIndex, record.weaponOrSkillId, record.damage, record.part, record.damageType});
}

REGISTER_ENTITY_COMPONENT(DamageReceiveComponent)

}  // namespace Quillory
