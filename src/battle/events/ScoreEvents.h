#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// For each camp, when the server tells the scores.
struct GameScoreChangeEvent {
    int32_t camp = 0, score = 0;

    EVENT_RECORD(Quillory_ECS_UI_GameScoreChange, (camp, iParam), (score, iParam2))
};

/// When an actor's own score changes; without values after each telling of the camps' scores.
struct PersonScoreInfoEvent {
    int32_t actorIndex = 0, score = 0;

    EVENT_RECORD(Quillory_ECS_UI_PersonScoreInfo, (actorIndex, iParam), (score, iParam2))
};

/// For each camp, when the server tells the best players.
struct MvpChangeEvent {
    int32_t camp = 0;
    /// Of the camp's best player.
    int32_t actorIndex = 0;

    EVENT_RECORD(Quillory_ECS_UI_MvpChange, (camp, iParam), (actorIndex, iParam2))
};

/// When the server tells the local player's statistics.
struct BattleInfoNotifyEvent {
    int32_t playerIndex = 0;
    int32_t kills = 0, deaths = 0, damage = 0;
    /// How much of its target is reached, for each wave of a defence; only for the call.
    const std::vector<int32_t>* waveEnergy = nullptr;

    EVENT_RECORD(Quillory_ECS_UI_BattleInfoNotify, (playerIndex, iParam), (kills, iParam2), (deaths, iParam3),
                 (damage, iParam4), (waveEnergy, oParam))
};

/// When the server tells an actor's experience.
struct PveExpEvent {
    int32_t actorIndex = 0;
    /// On his level, which counts from 1, and what the next one needs.
    int32_t experience = 0, level = 0, needed = 0;

    EVENT_RECORD(Quillory_ECS_UI_PveExp, (actorIndex, iParam), (experience, iParam2), (level, iParam3),
                 (needed, iParam4))
};

}  // namespace Quillory
