#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised for each camp when the server sends the scores.
struct GameScoreChangeEvent {
    int32_t camp = 0, score = 0;

    EVENT_RECORD(Quillory_ECS_UI_GameScoreChange, (camp, iParam), (score, iParam2))
};

/// Raised when an actor's score has changed. Also raised each time the server has sent the scores of the camps. In that
/// case, the event has no parameters (`Event::evtParam` is null).
struct PersonScoreInfoEvent {
    int32_t actorIndex = 0, score = 0;

    EVENT_RECORD(Quillory_ECS_UI_PersonScoreInfo, (actorIndex, iParam), (score, iParam2))
};

/// Raised for each camp when the server announces the best player of each camp.
struct MvpChangeEvent {
    int32_t camp = 0;
    /// Index of the camp's best player.
    int32_t actorIndex = 0;

    EVENT_RECORD(Quillory_ECS_UI_MvpChange, (camp, iParam), (actorIndex, iParam2))
};

/// Raised when the server sends the local player's statistics.
struct BattleInfoNotifyEvent {
    int32_t playerIndex = 0;
    int32_t kills = 0, deaths = 0, damage = 0;
    /// How far the player has progressed in each wave of a defence mission. The pointer is only valid while the event
    /// is being handled.
    const std::vector<int32_t>* waveEnergy = nullptr;

    EVENT_RECORD(Quillory_ECS_UI_BattleInfoNotify, (playerIndex, iParam), (kills, iParam2), (deaths, iParam3),
                 (damage, iParam4), (waveEnergy, oParam))
};

/// Raised when the server sends an actor's experience.
struct PveExpEvent {
    int32_t actorIndex = 0;
    /// `experience` is what the actor has gained on the current `level`. `needed` is the total that it needs on this
    /// level to reach the next one. Levels start at 1.
    int32_t experience = 0, level = 0, needed = 0;

    EVENT_RECORD(Quillory_ECS_UI_PveExp, (actorIndex, iParam), (experience, iParam2), (level, iParam3),
                 (needed, iParam4))
};

}  // namespace Quillory
