#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// At each change of an actor's shield or, while he has none, of his health.
struct HpChangeEvent {
    /// Of the entity; of the owner for what a player steers (`Quillory_ECS_UI_SubControllerHpChange`).
    int32_t actorIndex = 0;
    bool isHealth = false;
    int32_t max = 0, now = 0;

    EVENT_RECORD(Quillory_ECS_UI_HpChange, (actorIndex, iParam), (isHealth, bParam), (max, iParam2), (now, iParam3))
};

}  // namespace Quillory
