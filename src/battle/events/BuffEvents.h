#pragma once

#include "core/events/EventRecord.h"

namespace PbProtocol {
enum EBuffTipsType : int32_t;
}

namespace Quillory {

/// When a buff begins on the local player.
struct BuffAddedEvent {
    int32_t buffId = 0;
    /// In milliseconds of the server's clock; -1 for never.
    int64_t endTime = 0;
    GameEntity* player = nullptr;

    EVENT_RECORD(Quillory_ECS_UI_BuffAdded, (buffId, iParam), (endTime, lParam), (player, eParam))
};

/// When what a buff does to an actor ends, also if it begins anew at once.
struct RemoveBuffStartCDEvent {
    GameEntity* actor = nullptr;
    int32_t buffId = 0;

    EVENT_RECORD(Quillory_ECS_UI_RemoveBuffStartCD, (actor, eParam), (buffId, iParam))
};

/// When a buff that the cowboy mode announces begins on the local player.
struct CowBattleBuffEvent {
    PbProtocol::EBuffTipsType tipsType{};
    int32_t buffId = 0;

    EVENT_RECORD(Quillory_ECS_UI_CowBattleBuff, (tipsType, iParam), (buffId, iParam2))
};

}  // namespace Quillory
