#include "battle/combat/damage/LocalDamageInfoComponent.h"

#include "battle/pve/PVE2Damage.h"

namespace Quillory {

void LocalDamageInfoComponent::AddData(uint64_t dstIndex, int32_t damageNum, int32_t colorIndex, int32_t bullet) {
    if (nCurCount < MAX_COUNT) damageDatas[nCurCount++] = {damageNum, dstIndex, colorIndex, bullet};
}

void LocalDamageInfoComponent::ConsumeData() {
    if (nCurCount == 0) return;
    const LocalDamageInfo newest = damageDatas[--nCurCount];
    PVE2GamePlayUtils::TriggerDamageInfo(newest.dstIndex, newest.damage, newest.colorIndex);
}

REGISTER_ENTITY_COMPONENT(LocalDamageInfoComponent)

}  // namespace Quillory
