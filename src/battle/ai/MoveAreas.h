#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

enum class AreaType { Normal, SnipeAttack, SnipeGuard, Attack, Guard };

/// A level rectangle to which bots may go.
struct MoveAreaNode {
    AreaType _areaType = AreaType::Normal;
    Vector3 _size, _pos;
    /// The area's share when one is drawn.
    int32_t _weight = 0;
    /// The rows of AIInfos that may use the area, unless all may.
    std::vector<int32_t> _moveabelAiList;
    /// The camp that may use the area; 0 for every camp.
    int32_t _camp = 0;
    bool _isGoal = false;
    bool _isPublicAllAI = false;

    FIELDS(MoveAreaNode, _areaType, _size, _pos, _weight, _moveabelAiList, _camp, _isGoal, _isPublicAllAI)

    /// Draws a point of the navigation mesh in the area. False, and its centre, when it lies off the mesh.
    bool DrawPoint(Vector3& point) const;
};

/// The areas of a map; the asset "MapInfos/{scene}_areas".
struct MoveAreasInfo {
    std::vector<MoveAreaNode> _infos;
    /// The sum of the areas' weights.
    int32_t _totalWeight = 0;

    FIELDS(MoveAreasInfo, _infos, _totalWeight)
};

}  // namespace Quillory
