#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised when an actor's health or shield has changed. Contains the shield's values or, if the actor has no shield,
/// the health values.
struct HpChangeEvent {
    /// Index of the actor. `Quillory_ECS_UI_SubControllerHpChange`, which is raised for drones and other
    /// sub-controllers, contains the index of the controlling player instead.
    int32_t actorIndex = 0;
    bool isHealth = false;
    int32_t max = 0, now = 0;

    EVENT_RECORD(Quillory_ECS_UI_HpChange, (actorIndex, iParam), (isHealth, bParam), (max, iParam2), (now, iParam3))
};

}  // namespace Quillory
