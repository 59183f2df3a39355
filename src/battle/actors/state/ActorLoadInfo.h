#pragma once

#include <string>
#include <vector>

#include "protocol/messages/Forward.h"

namespace Quillory {

/// A player whose models and skins are preloaded for a battle.
struct ActorLoadInfo {
    int32_t actorItemId = 0;
    int32_t playerIndex = 0;
    /// Maximum number of copies of the player that can be summoned by skills.
    int32_t count = 0;
    int32_t camp = 0;
    /// The player's skins, as rows of the table SkinInfos.
    std::vector<const PbProtocol::SkinInfosData*> skin;
};

/// A participant in a battle.
struct ActorNormalInfo {
    int32_t index = 0;
    int32_t camp = 0;
    std::string name;
    /// The player's ID; 0 for a bot.
    int64_t playerId = 0;
    int32_t weaponSkinId = 0;
};

}  // namespace Quillory
