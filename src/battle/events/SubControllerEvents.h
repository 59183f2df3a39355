#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// At each fixed step, for what a player steers and only lives for a while.
struct SubControllerTimeChangeEvent {
    int32_t ownerIndex = 0;
    /// Milliseconds that it has lived, and that it lives altogether.
    int32_t passed = 0, lifetime = 0;

    EVENT_RECORD(Quillory_ECS_UI_SubControllerTimeChange, (ownerIndex, iParam), (passed, iParam2), (lifetime, iParam3))
};

/// Shows or hides the dial of what the player steers; actions raise it with a `SendUIMessageNode`.
struct SetSubControllerInfoEvent {
    /// What is steered.
    GameEntity* steered = nullptr;
    bool isShown = false;

    EVENT_RECORD(Quillory_ECS_UI_SetSubControllerInfo, (steered, eParam), (isShown, bParam))
};

}  // namespace Quillory
