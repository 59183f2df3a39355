/*
 * Records which ink lies on which floor of a scene and answers queries about it. A world position
 * is turned into cell coordinates, `_getCell` finds the cell, and the cell picks a floor by
 * height. `LayFloors` must run before floors given as areas can be queried or painted.
 */
#include "render/paint/LogicInkGrid.h"

#include "engine/base/Debug.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

// Returns the index of the first floor closer than `reach`, or the list's size if there is none.
// With floors at 0 and 3 and a height of 2.8, a reach of 0.5 gives 1, but 0.1 gives 2, meaning
// none.
size_t FloorNear(const std::vector<float>& floors, float height, float reach) {
    return std::ranges::find_if(floors, [&](float floor) { return std::abs(floor - height) < reach; }) - floors.begin();
}

}  // namespace

void LogicInkCell::InitCell(std::vector<float> heights) {
    cellYList = std::move(heights);
    cellStatus.assign(cellYList.size(), PbProtocol::No_Ink);
}

PbProtocol::EInkCellState LogicInkCell::QueryCellState(float height) const {
    const size_t floor = FloorNear(cellYList, height, 0.1f);
    // `cellStatus` can be shorter than `cellYList`, so the index is checked against both.
    return floor < std::min(cellYList.size(), cellStatus.size()) ? cellStatus[floor] : PbProtocol::No_Ink;
}

bool LogicInkCell::Paint(float height, PbProtocol::EInkCellState state) {
    const size_t floor = FloorNear(cellYList, height, 0.5f);
    if (floor == cellYList.size()) return false;
    // `LayFloors` adds heights without ink entries. This fills them in and keeps existing ink.
    cellStatus.resize(cellYList.size(), PbProtocol::No_Ink);
    cellStatus[floor] = state;
    return true;
}

void LogicInkGrid::LayFloors() {
    if (floors.empty() || SceneXZBound.x <= 0 || SceneXZBound.z <= 0) return;
    const size_t count = size_t(SceneXZBound.x) * size_t(SceneXZBound.z);
    if (count > kMaxCells) return Debug::LogError("An ink grid of {0} cells is too large", count);
    // Keeps cells that were loaded and adds empty ones, so that `_getCell` below can't return
    // null.
    sceneCellMap.resize(count);
    for (int32_t z = 0; z < SceneXZBound.z; ++z) {
        for (int32_t x = 0; x < SceneXZBound.x; ++x) {
            const Vector3 centre = GetWorldPos({x, z});
            for (const Floor& floor : floors) {
                if (floor.area.Contains({centre.x, centre.z})) _getCell(x, z)->cellYList.push_back(floor.height);
            }
        }
    }
    // Without this, a second call would add the same floors again.
    floors.clear();
}

LogicInkGrid::Cell LogicInkGrid::GetGridPos(const Vector3& position) const {
    // Written as a negation to catch NaN too. The negative result makes `_getCell` return null.
    if (!(CELL_SIZE > 0) || !position.Finite()) return {INT32_MIN, INT32_MIN};
    // A distance of 2.5 cells gives 2, and 2.6 gives 3.
    const auto nearest = [&](float distance) { return ToInt(std::ceil(distance / CELL_SIZE - 0.5f)); };
    return {nearest(position.x - SceneMin.x), nearest(position.z - SceneMin.z)};
}

Vector3 LogicInkGrid::GetWorldPos(Cell cell) const {
    return {SceneMin.x + CELL_SIZE * float(cell.x), 0, SceneMin.z + CELL_SIZE * float(cell.z)};
}

LogicInkCell* LogicInkGrid::_getCell(int64_t x, int64_t z) {
    // Each coordinate is checked by itself, because in a grid 10 cells wide, (12, 0) would
    // otherwise reach cell (2, 1).
    if (x < 0 || z < 0 || x >= SceneXZBound.x || z >= SceneXZBound.z) return nullptr;
    const int64_t index = x + z * SceneXZBound.x;
    return index < std::ssize(sceneCellMap) ? &sceneCellMap[index] : nullptr;
}

PbProtocol::EInkCellState LogicInkGrid::QueryCellStatus(const Vector3& position) {
    const auto [x, z] = GetGridPos(position);
    const LogicInkCell* cell = _getCell(x, z);
    return cell ? cell->QueryCellState(position.y) : PbProtocol::No_Ink;
}

bool LogicInkGrid::Paint(int64_t x, int64_t z, float height, PbProtocol::EInkCellState state) {
    LogicInkCell* cell = _getCell(x, z);
    return cell && cell->Paint(height, state);
}

}  // namespace Quillory
