#include "battle/combat/damage/LocalDamageInfoComponent.h"

#include "core/events/RaiseEvent.h"

namespace Quillory {

void LocalDamageInfoComponent::AddData(uint64_t dstIndex, int32_t damageNum, int32_t colorIndex, int32_t bullet) {
    if (nCurCount < MAX_COUNT) damageDatas[nCurCount++] = {damageNum, dstIndex, colorIndex, bullet};
}

void LocalDamageInfoComponent::ConsumeData() {
    if (nCurCount == 0) return;
    const LocalDamageInfo newest = damageDatas[--nCurCount];
    PublishEvent(Quillory_ECS_UI_PVE2DamageInfo, [&](EvtParam& param) {
        param.ulParam = newest.dstIndex;
        param.iParam = newest.damage;
        param.iParam2 = newest.colorIndex;
    });
}

REGISTER_ENTITY_COMPONENT(LocalDamageInfoComponent)

}  // namespace Quillory
