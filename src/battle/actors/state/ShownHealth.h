#pragma once

#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/HealthEvents.h"

namespace Quillory {

/// Returns what the HUD shows: the actor's shield or, if it has none, its health.
inline HpChangeEvent ShownHealth(const ActorDataComponent& actor) {
    const bool hasShield = actor.curSp != 0 && actor.maxSp != 0;
    return {.actorIndex = static_cast<int32_t>(actor.GetEntity()->Index()),
            .isHealth = !hasShield,
            .max = hasShield ? actor.maxSp : actor.maxHp,
            .now = hasShield ? actor.curSp : actor.curHp};
}

}  // namespace Quillory
