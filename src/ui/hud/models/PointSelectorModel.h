#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Quillory {

/// A player who chooses where to land.
struct SelectorData {
    int32_t playerIndex = 0;
    int32_t camp = 0;
    std::string playerName;
    /// Whether the player is of the local player's team.
    bool isTeamer = false;
    /// The team mate whom the player follows, and the region that he has chosen, from 1; 0 for none.
    int32_t followIndex = 0, selectGridIndex = 0;
};

/// The players of a battle royale while they choose where to land.
class PointSelectorModel {
public:
    /// When several players have one index, the first of them counts.
    PointSelectorModel(int32_t localIndex, int32_t localCamp, const std::vector<SelectorData>& selectors);
    PointSelectorModel(const PointSelectorModel&) = delete;

    int32_t localPlayerIndex, localPlayerCampId;
    /// The end of the running phase, in milliseconds of the server's clock.
    int64_t endTimeStamp = 0;
    std::map<int32_t, SelectorData> pointSelectors;
    /// The local team in the room's order, and by player index each one's place in it, from 1.
    std::vector<SelectorData*> playerTeamers;
    std::map<int32_t, int32_t> teamerIndexs;

    void SetEndTime(int64_t time) { endTimeStamp = time; }

private:
    void InitTeamerInfo(SelectorData& selector);
};

}  // namespace Quillory
