#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised in each fixed step while a player steers a drone or another actor with a limited lifetime.
struct SubControllerTimeChangeEvent {
    int32_t ownerIndex = 0;
    /// Time since the drone or other steered actor was created, and its total lifetime, in milliseconds.
    int32_t passed = 0, lifetime = 0;

    EVENT_RECORD(Quillory_ECS_UI_SubControllerTimeChange, (ownerIndex, iParam), (passed, iParam2), (lifetime, iParam3))
};

/// While the player steers a drone or a similar actor, the HUD shows additional information. This event shows or hides
/// it. Raised by actions with a `SendUIMessageNode`.
struct SetSubControllerInfoEvent {
    /// The drone or other actor that the player steers.
    GameEntity* steered = nullptr;
    bool isShown = false;

    EVENT_RECORD(Quillory_ECS_UI_SetSubControllerInfo, (steered, eParam), (isShown, bParam))
};

}  // namespace Quillory
