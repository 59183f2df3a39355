#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

enum class State : uint32_t;

/// When an actor enters or leaves a state, just before he does.
struct PlayerStateChangeEvent {
    GameEntity* actor = nullptr;
    State state{};
    bool isAdded = false;

    EVENT_RECORD(Quillory_ECS_UI_Player_StateChange, (actor, eParam), (state, iParam), (isAdded, bParam))
};

/// When an action resizes an actor.
struct PlayerSizeChangeEvent {
    GameEntity* actor = nullptr;
    /// Metres by which what stands above him moves up.
    float rise = 0;

    EVENT_RECORD(Quillory_ECS_UI_PlayerSizeChange, (actor, eParam), (rise, fParam))
};

/// When the server tells how many energy cells an actor has.
struct EnergyCellRefreshEvent {
    GameEntity* actor = nullptr;
    int32_t count = 0;

    EVENT_RECORD(Quillory_ECS_UI_EnergyCellRefresh, (actor, eParam), (count, iParam))
};

/// Actions raise it when an actor begins or ends to aim at another one.
struct LockTargetChangeEvent {
    GameEntity* target = nullptr;
    int32_t aimingIndex = 0;
    bool isLocked = false;

    EVENT_RECORD(Quillory_ECS_UI_LockTargetChange, (target, eParam), (aimingIndex, iParam6), (isLocked, bParam))
};

}  // namespace Quillory
