#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised when an actor's health or shield has changed. If the actor has a shield, the event contains its shield
/// values, otherwise its health values.
///
/// Not raised for a drone or another actor that a player steers. For these actors,
/// `Quillory_ECS_UI_SubControllerHpChange` is raised with the same values, but with the player's index as `actorIndex`.
struct HpChangeEvent {
    int32_t actorIndex = 0;
    bool isHealth = false;
    int32_t max = 0, now = 0;

    EVENT_RECORD(Quillory_ECS_UI_HpChange, (actorIndex, iParam), (isHealth, bParam), (max, iParam2), (now, iParam3))
};

}  // namespace Quillory
