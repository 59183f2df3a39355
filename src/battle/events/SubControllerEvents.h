#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised in each fixed step for a sub-controller with a limited lifetime. A sub-controller is an actor, such as a
/// drone, that a player steers instead of the hero.
struct SubControllerTimeChangeEvent {
    int32_t ownerIndex = 0;
    /// Time since the sub-controller was created, and its total lifetime, in milliseconds.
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
