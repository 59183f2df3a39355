#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised in each fixed step for an actor that a player steers instead of the hero, such as a drone, if its lifetime is
/// limited.
struct SubControllerTimeChangeEvent {
    int32_t ownerIndex = 0;
    /// Time since the drone or other steered actor was created, and its total lifetime, in milliseconds.
    int32_t passed = 0, lifetime = 0;

    EVENT_RECORD(Quillory_ECS_UI_SubControllerTimeChange, (ownerIndex, iParam), (passed, iParam2), (lifetime, iParam3))
};

/// Shows or hides the part of the HUD for an actor that the player steers instead of the hero, such as a drone. Raised
/// by actions with a `SendUIMessageNode`.
struct SetSubControllerInfoEvent {
    /// The drone or other actor that the player steers.
    GameEntity* steered = nullptr;
    bool isShown = false;

    EVENT_RECORD(Quillory_ECS_UI_SetSubControllerInfo, (steered, eParam), (isShown, bParam))
};

}  // namespace Quillory
