#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised for each kill, except in the monster mode.
struct KillInfoEvent {
    /// Entity indices of the killer and the victim. Both are the same if the actor died of poison.
    int32_t killer = 0, killed = 0;
    int32_t killerWeaponSkinId = 0, killedWeaponSkinId = 0;
    /// Length of the killer's streak, including this kill. Always 0 if the battle runs on the local server
    /// (`src/battle/server`), which doesn't count streaks.
    int32_t continuousKillCount = 0;
    int32_t killScoreNum = 0;
    /// ID of the killer's personal card, which the HUD shows; 0 if the killer has none.
    float personalCardId = 0;
    /// Whether this is the first kill of the battle.
    bool isFirstBlood = false;

    EVENT_RECORD(Quillory_ECS_UI_KillInfo, (killer, iParam), (killed, iParam2), (killerWeaponSkinId, iParam3),
                 (killedWeaponSkinId, iParam4), (continuousKillCount, iParam5), (killScoreNum, iParam6),
                 (personalCardId, fParam), (isFirstBlood, bParam))
};

/// Raised when the local player has assisted in a kill.
struct AssistKillTipEvent {
    /// Entity indices of the local player and of the killed actor.
    int32_t helper = 0, killed = 0;

    EVENT_RECORD(Quillory_ECS_UI_AssistKillTip, (helper, iParam), (killed, iParam2))
};

}  // namespace Quillory
