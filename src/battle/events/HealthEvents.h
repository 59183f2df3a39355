#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised when an actor's health or shield has changed. If the actor has a shield, the event contains the values of the
/// shield, otherwise those of the health.
struct HpChangeEvent {
    /// Index of the actor. For a drone or another actor that a player steers, the event
    /// `Quillory_ECS_UI_SubControllerHpChange` is raised instead, with the index of the player.
    int32_t actorIndex = 0;
    bool isHealth = false;
    int32_t max = 0, now = 0;

    EVENT_RECORD(Quillory_ECS_UI_HpChange, (actorIndex, iParam), (isHealth, bParam), (max, iParam2), (now, iParam3))
};

}  // namespace Quillory
