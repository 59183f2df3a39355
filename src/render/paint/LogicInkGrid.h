#pragma once

#include "engine/content/FieldList.h"
#include "engine/math/Rect.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// One cell of the ink grid: its floors, one above the other, each with its ink.
struct LogicInkCell {
    std::vector<float> cellYList;
    /// The ink of each floor in `cellYList`. Floors beyond the end of this list have none.
    std::vector<PbProtocol::EInkCellState> cellStatus;

    FIELDS(LogicInkCell, cellYList, cellStatus)

    void InitCell(std::vector<float> heights);
    /// The ink of the first floor within 0.1 metres of the height.
    PbProtocol::EInkCellState QueryCellState(float height) const;
    /// Paints the first floor within 0.5 metres of the height; false without one.
    bool Paint(float height, PbProtocol::EInkCellState state);
};

/// Which ink lies where on the floors of a scene; an ".asset" file.
struct LogicInkGrid {
    struct Cell {
        int32_t x = 0, z = 0;

        FIELDS(Cell, x, z)
        bool operator==(const Cell&) const = default;
    };
    /// Short for one more floor in all cells whose centre lies in the area, which is in x and z.
    struct Floor {
        Rect area;
        float height = 0;

        FIELDS(Floor, area, height)
    };

    static constexpr size_t kMostCells = 1 << 22;

    /// The side of a cell in metres.
    float CELL_SIZE = 0.1f;
    /// How many cells the grid has along x and z.
    Cell SceneXZBound;
    /// The centre of the first cell.
    Vector3 SceneMin;
    Vector3 SceneMax;
    /// The cells, row by row along x.
    std::vector<LogicInkCell> sceneCellMap;
    std::vector<Floor> floors;

    FIELDS(LogicInkGrid, CELL_SIZE, SceneXZBound, SceneMin, SceneMax, sceneCellMap, floors)

    /// Moves `floors` into the cells.
    void LayFloors();

    /// The cell whose centre is nearest, which may lie outside the grid; half-way it is the lower.
    Cell GetGridPos(const Vector3& position) const;
    Vector3 GetWorldPos(Cell cell) const;
    PbProtocol::EInkCellState QueryCellStatus(const Vector3& position);
    bool Paint(int64_t x, int64_t z, float height, PbProtocol::EInkCellState state);
    LogicInkCell* _getCell(int64_t x, int64_t z);
};

}  // namespace Quillory
