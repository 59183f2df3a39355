#pragma once

#include "engine/content/FieldList.h"
#include "engine/math/Rect.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// A cell of the ink grid. It can have several floors, one above the other, each with its own ink.
struct LogicInkCell {
    std::vector<float> cellYList;
    /// The ink on each floor, in the same order as the heights in `cellYList`. Floors without an entry have no ink.
    std::vector<PbProtocol::EInkCellState> cellStatus;

    FIELDS(LogicInkCell, cellYList, cellStatus)

    void InitCell(std::vector<float> heights);
    /// Returns the ink on the floor at `height`, with a tolerance of 0.1 metres.
    PbProtocol::EInkCellState QueryCellState(float height) const;
    /// Paints the floor at `height`, with a tolerance of 0.5 metres. Returns false if there is no floor.
    bool Paint(float height, PbProtocol::EInkCellState state);
};

/// Stores the ink on the floors of a scene. Loaded from an ".asset" file.
struct LogicInkGrid {
    struct Cell {
        int32_t x = 0, z = 0;

        FIELDS(Cell, x, z)
        bool operator==(const Cell&) const = default;
    };
    /// Adds a floor at `height` to all cells whose centre is in `area`, a rectangle in x and z. With such entries, a
    /// file doesn't have to list every cell.
    struct Floor {
        Rect area;
        float height = 0;

        FIELDS(Floor, area, height)
    };

    static constexpr size_t kMaxCells = 1 << 22;

    /// Side length of a cell in metres.
    float CELL_SIZE = 0.1f;
    /// Number of cells along x and z.
    Cell SceneXZBound;
    /// Centre of the first cell.
    Vector3 SceneMin;
    Vector3 SceneMax;
    /// Cells, row by row along x.
    std::vector<LogicInkCell> sceneCellMap;
    std::vector<Floor> floors;

    FIELDS(LogicInkGrid, CELL_SIZE, SceneXZBound, SceneMin, SceneMax, sceneCellMap, floors)

    /// Adds the `floors` to the cells, then clears the list.
    void LayFloors();

    /// Returns the cell with the nearest centre. If two are equally near, returns the one with the lower index. The
    /// cell may be outside the grid.
    Cell GetGridPos(const Vector3& position) const;
    Vector3 GetWorldPos(Cell cell) const;
    PbProtocol::EInkCellState QueryCellStatus(const Vector3& position);
    bool Paint(int64_t x, int64_t z, float height, PbProtocol::EInkCellState state);
    LogicInkCell* _getCell(int64_t x, int64_t z);
};

}  // namespace Quillory
