#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// At each kill, except in the monster mode.
struct KillInfoEvent {
    /// Actor indices. The poison names its victim as the killer.
    int32_t killer = 0, killed = 0;
    int32_t killerWeaponSkinId = 0, killedWeaponSkinId = 0;
    /// The killer's streak, this kill included; 0 from the server inside the game, which counts none.
    int32_t continuousKillCount = 0;
    int32_t killScoreNum = 0;
    /// The killer's card; 0 for none.
    float personalCardId = 0;
    /// Nobody has been killed before in this battle.
    bool isFirstBlood = false;

    EVENT_RECORD(Quillory_ECS_UI_KillInfo, (killer, iParam), (killed, iParam2), (killerWeaponSkinId, iParam3),
                 (killedWeaponSkinId, iParam4), (continuousKillCount, iParam5), (killScoreNum, iParam6),
                 (personalCardId, fParam), (isFirstBlood, bParam))
};

/// When the local player has helped with a kill.
struct AssistKillTipEvent {
    /// Actor indices.
    int32_t helper = 0, killed = 0;

    EVENT_RECORD(Quillory_ECS_UI_AssistKillTip, (helper, iParam), (killed, iParam2))
};

}  // namespace Quillory
