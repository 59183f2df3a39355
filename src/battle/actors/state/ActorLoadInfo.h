#pragma once

#include <string>
#include <vector>

#include "protocol/messages/Forward.h"

namespace Quillory {

/// What a battle loads for one of its players.
struct ActorLoadInfo {
    int32_t actorItemId = 0;
    int32_t playerIndex = 0;
    /// How many copies of himself his skills summon.
    int32_t count = 0;
    int32_t camp = 0;
    /// Rows of the tables, which own them.
    std::vector<const PbProtocol::SkinInfosData*> skin;
};

/// Who takes part in a battle.
struct ActorNormalInfo {
    int32_t index = 0;
    int32_t camp = 0;
    std::string name;
    /// The player's id; 0 for a bot.
    int64_t playerId = 0;
    int32_t weaponSkinId = 0;
};

}  // namespace Quillory
