/*
 * Scales skill ranges, cooldowns and durations by properties of the actor, and looks up skill
 * levels. The scaling functions all go through Upgraded, which works in double precision, and
 * differ in the property they use and in rounding.
 */
#include "battle/pve/skills/Upgrades.h"

#include <cmath>

#include "battle/ActorHelpers.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace PVE2GamePlayUtils {

using namespace PbProtocol;

// The property is a factor in units of FLOAT_ENLARGE_10000: a property equal to that constant
// leaves the value as it is, and half of it halves the value.
static double Upgraded(const GameEntity* actor, EPropertyType property, double value) {
    const auto* data = actor ? actor->actorDataComponent() : nullptr;
    return data ? value * data->GetNowProperty(property) / PVE2GamePlayConstant::FLOAT_ENLARGE_10000 : value;
}

float GetPlayerBuffRange(const GameEntity* actor, float range) {
    return static_cast<float>(Upgraded(actor, PROPERTY_DATA_TYPE_PVE_ADD_BUFF_RANGE, range));
}

float GetPlayerBuffCDTimeFloat(const GameEntity* actor, float seconds) {
    return static_cast<float>(Upgraded(actor, PROPERTY_DATA_TYPE_PVE_MINUS_CD_TIME, seconds));
}

int32_t GetPlayerBuffCDTime(const GameEntity* actor, int64_t milliseconds) {
    // Rounding up keeps a short positive time from becoming 0: 0.2 ms becomes 1.
    return ToInt(std::ceil(Upgraded(actor, PROPERTY_DATA_TYPE_PVE_MINUS_CD_TIME, static_cast<double>(milliseconds))));
}

int32_t GetPlayerBuffDurationTime(const GameEntity* actor, int64_t milliseconds) {
    return ToInt(std::ceil(Upgraded(actor, PROPERTY_DATA_TYPE_PVE_ADD_BUFF_TIME, static_cast<double>(milliseconds))));
}

int32_t SkillLevelOf(const GameEntity& actor, int32_t skillId) {
    const auto* buffs = actor.buffComponent();
    // Passing the actor's own index restricts the lookup to buffs it gave itself.
    return buffs ? buffs->GetBuffLevel(skillId, ActorIndex(actor)) : 1;
}

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
