#pragma once

#include <cstdint>
#include <map>
#include <vector>

namespace Quillory {

/// A region where players can land.
struct RegionData {
    /// For each team, the number of its players who have chosen this region. May be 0.
    std::map<int32_t, int32_t> selectTeams;
    /// Number of teams that have chosen this region.
    int32_t teamsCnt = 0;

    bool HasPlayersOf(int32_t team) const { return selectTeams.contains(team) && selectTeams.at(team) > 0; }
    void AddPlayer(int32_t team) {
        if (selectTeams[team]++ == 0) ++teamsCnt;
    }
    void RemovePlayer(int32_t team) {
        if (HasPlayersOf(team) && --selectTeams[team] == 0) --teamsCnt;
    }
};

/// The square grid of landing regions.
struct PointRegionModel {
    /// Number of regions along one side of the grid.
    int32_t rowNum = 0;
    /// Length of one side of the grid in metres.
    int32_t regionLength = 0;
    std::vector<RegionData> pointRegions;

    /// Returns a region by its number, counting from 1; null if there is no such region.
    RegionData* Find(int32_t number) {
        return number >= 1 && static_cast<size_t>(number) <= pointRegions.size() ? &pointRegions[number - 1] : nullptr;
    }
};

}  // namespace Quillory
