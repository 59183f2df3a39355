#pragma once

#include "core/events/EventRecord.h"

namespace PbProtocol {
enum EBuffTipsType : int32_t;
}

namespace Quillory {

/// Raised when a buff starts to affect the local player.
struct BuffAddedEvent {
    int32_t buffId = 0;
    /// Server time in milliseconds at which the buff ends; -1 if it never ends.
    int64_t endTime = 0;
    GameEntity* player = nullptr;

    EVENT_RECORD(Quillory_ECS_UI_BuffAdded, (buffId, iParam), (endTime, lParam), (player, eParam))
};

/// Raised when a buff stops affecting an actor, even if it restarts immediately.
struct RemoveBuffStartCDEvent {
    GameEntity* actor = nullptr;
    int32_t buffId = 0;

    EVENT_RECORD(Quillory_ECS_UI_RemoveBuffStartCD, (actor, eParam), (buffId, iParam))
};

/// Raised when the local player receives one of the buffs listed in `cow_battle_buff` of the game config. The HUD
/// announces them.
struct CowBattleBuffEvent {
    PbProtocol::EBuffTipsType tipsType{};
    int32_t buffId = 0;

    EVENT_RECORD(Quillory_ECS_UI_CowBattleBuff, (tipsType, iParam), (buffId, iParam2))
};

}  // namespace Quillory
