#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

enum class State : uint32_t;

/// Raised just before an actor enters or leaves a state.
struct PlayerStateChangeEvent {
    GameEntity* actor = nullptr;
    State state{};
    bool isAdded = false;

    EVENT_RECORD(Quillory_ECS_UI_Player_StateChange, (actor, eParam), (state, iParam), (isAdded, bParam))
};

/// Raised when an action resizes an actor.
struct PlayerSizeChangeEvent {
    GameEntity* actor = nullptr;
    /// Distance in metres by which the name and icons above the actor must move up, because the actor is taller now.
    /// Negative if the actor is shorter.
    float rise = 0;

    EVENT_RECORD(Quillory_ECS_UI_PlayerSizeChange, (actor, eParam), (rise, fParam))
};

/// Raised when the server sends the number of an actor's energy cells.
struct EnergyCellRefreshEvent {
    GameEntity* actor = nullptr;
    int32_t count = 0;

    EVENT_RECORD(Quillory_ECS_UI_EnergyCellRefresh, (actor, eParam), (count, iParam))
};

/// Raised by actions when an actor locks on to a target, and when it releases the target.
struct LockTargetChangeEvent {
    GameEntity* target = nullptr;
    /// Index of the actor that has locked on to the target.
    int32_t aimingIndex = 0;
    bool isLocked = false;

    EVENT_RECORD(Quillory_ECS_UI_LockTargetChange, (target, eParam), (aimingIndex, iParam6), (isLocked, bParam))
};

}  // namespace Quillory
