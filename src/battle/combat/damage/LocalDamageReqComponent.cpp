#include "battle/combat/damage/LocalDamageReqComponent.h"

#include "battle/TimeManager.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

void LocalDamageReqComponent::AddDamageReqData(const GameEntity& attacker, const GameEntity& hurt, int32_t skillId,
                                               int32_t bulletId, float damageVal, int32_t damageType) {
    PbProtocol::DamageData& record = damageDatas.Add();
    record.srcIndex = static_cast<int32_t>(attacker.Index());
    record.desIndex = static_cast<int32_t>(hurt.Index());
    record.weaponOrSkillId = skillId;
    record.bulletId = bulletId;
    record.damageType = damageType;
    record.part = PbProtocol::EActorPartType_Body;
    record.timeStamp = TimeManager::GetServerTime();
    record.damage = ToInt(std::ceil(damageVal));
}

REGISTER_ENTITY_COMPONENT(LocalDamageReqComponent)

}  // namespace Quillory
