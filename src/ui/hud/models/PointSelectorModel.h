#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Quillory {

/// A player who is choosing where to land.
struct SelectorData {
    int32_t playerIndex = 0;
    int32_t camp = 0;
    std::string playerName;
    /// Whether the player is on the local player's team.
    bool isTeamer = false;
    /// `followIndex` is the index of the teammate that the player follows; `selectGridIndex` is the number of the
    /// region that the player has chosen, starting at 1. Each is 0 if the player hasn't made this choice.
    int32_t followIndex = 0, selectGridIndex = 0;
};

/// The players of a battle royale while they choose where to land.
class PointSelectorModel {
public:
    /// If several players have the same index, only the first one is kept.
    PointSelectorModel(int32_t localIndex, int32_t localCamp, const std::vector<SelectorData>& selectors);
    PointSelectorModel(const PointSelectorModel&) = delete;

    int32_t localPlayerIndex, localPlayerCampId;
    /// End of the current phase (server time in milliseconds).
    int64_t endTimeStamp = 0;
    std::map<int32_t, SelectorData> pointSelectors;
    /// The local player's team, in the order in which the players were passed to the constructor.
    std::vector<SelectorData*> playerTeamers;
    /// Maps a teammate's player index to their position in `playerTeamers`, counting from 1.
    std::map<int32_t, int32_t> teamerIndexs;

    void SetEndTime(int64_t time) { endTimeStamp = time; }

private:
    void InitTeamerInfo(SelectorData& selector);
};

}  // namespace Quillory
