#include "battle/combat/damage/DamageInfoComponent.h"

#include "battle/BattleWorld.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void DamageInfoComponent::SetDamageInfo(const DamageHit&) {
    NotBuiltYet("DamageInfoComponent::SetDamageInfo");
}

void ReportHit(const DamageHit& hit) {
    if (auto* damage = GameCoreUtil::OfScene<DamageInfoComponent>()) damage->SetDamageInfo(hit);
}

REGISTER_ENTITY_COMPONENT(DamageInfoComponent)

}  // namespace Quillory
