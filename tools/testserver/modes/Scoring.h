#pragma once

#include "protocol/messages/Enums.h"
#include "testserver/Room.h"

namespace Quillory::TestServing {

// Helpers for modes with items and personal scores.

/// A request to pick up an item, made by a player or bot that has touched it.
struct PickUpRequest {
    Actor* role = nullptr;
    Actor* item = nullptr;

    /// False if the message wasn't a request to pick up an item, or if the actor or the item is dead or no longer
    /// exists.
    explicit operator bool() const { return role && item; }
    bool IsFor(int32_t itemId) const { return *this && item->info.actorBaseData->actorItemId == itemId; }
};

PickUpRequest ReadPickUpRequest(Room& room, int32_t messageId, std::string_view body);
/// Adds an item and sends it to all clients.
Actor& DropItem(Room& room, int32_t item, const Vector3& position);
/// Makes the room's bots collect items. If a team has several bots, only one does, and the others fight.
void MakeBotsCollect(Room& room);
/// Sends an actor's personal score to all clients. They show it above the actor, and the player's own client also shows
/// it in a panel.
void SendPersonalScore(Room& room, const Actor& actor, int32_t score);
/// Sends the scores of all actors to a player who reconnects.
void SendPersonalScores(const Room& room, Player& player);

}  // namespace Quillory::TestServing
