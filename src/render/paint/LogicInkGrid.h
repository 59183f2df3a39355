#pragma once

#include "engine/content/FieldList.h"
#include "engine/math/Rect.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// One cell of the ink grid: its floors, one above the other, each with its ink.
struct LogicInkCell {
    std::vector<float> cellYList;
    /// Floors beyond its end have no ink.
    std::vector<PbProtocol::EInkCellState> cellStatus;

    FIELDS(LogicInkCell, cellYList, cellStatus)

    void InitCell(std::vector<float> heights);
    /// Of the first floor within 0.1 metres.
    PbProtocol::EInkCellState QueryCellState(float height) const;
    /// The first floor within 0.5 metres; false without one.
    bool Paint(float height, PbProtocol::EInkCellState state);
};

/// Which ink lies where on the floors of a scene; an ".asset" file.
struct LogicInkGrid {
    struct Cell {
        int32_t x = 0, z = 0;

        FIELDS(Cell, x, z)
        bool operator==(const Cell&) const = default;
    };
    /// Short for one more height in all cells whose centre lies in the area, which is in x and z.
    struct Floor {
        Rect area;
        float height = 0;

        FIELDS(Floor, area, height)
    };

    static constexpr size_t kMostCells = 1 << 22;

    /// Metres.
    float CELL_SIZE = 0.1f;
    /// How many cells there are.
    Cell SceneXZBound;
    /// The centre of the first cell.
    Vector3 SceneMin;
    Vector3 SceneMax;
    /// Row by row along x.
    std::vector<LogicInkCell> sceneCellMap;
    std::vector<Floor> floors;

    FIELDS(LogicInkGrid, CELL_SIZE, SceneXZBound, SceneMin, SceneMax, sceneCellMap, floors)

    /// Moves `floors` into the cells.
    void LayFloors();

    /// The nearest one, which may lie outside; half-way it is the lower.
    Cell GetGridPos(const Vector3& position) const;
    Vector3 GetWorldPos(Cell cell) const;
    PbProtocol::EInkCellState QueryCellStatus(const Vector3& position);
    bool Paint(int64_t x, int64_t z, float height, PbProtocol::EInkCellState state);
    LogicInkCell* _getCell(int64_t x, int64_t z);
};

}  // namespace Quillory
