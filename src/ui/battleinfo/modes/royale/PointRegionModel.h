#pragma once

#include <cstdint>
#include <map>
#include <vector>

namespace Quillory {

/// One place to land.
struct RegionData {
    /// How many of each team have chosen this place. A team that has left keeps its entry.
    std::map<int32_t, int32_t> selectTeams;
    /// How many teams have chosen this place now.
    int32_t teamsCnt = 0;

    bool Holds(int32_t team) const { return selectTeams.contains(team) && selectTeams.at(team) > 0; }
    void Enter(int32_t team) {
        if (selectTeams[team]++ == 0) ++teamsCnt;
    }
    void Leave(int32_t team) {
        if (Holds(team) && --selectTeams[team] == 0) --teamsCnt;
    }
};

/// The square grid of the places to land.
struct PointRegionModel {
    /// Regions along a side of the grid, and metres along that side.
    int32_t rowNum = 0;
    int32_t regionLength = 0;
    std::vector<RegionData> pointRegions;

    /// The region of this number, from 1; none for any other number.
    RegionData* Find(int32_t number) {
        return number >= 1 && static_cast<size_t>(number) <= pointRegions.size() ? &pointRegions[number - 1] : nullptr;
    }
};

}  // namespace Quillory
