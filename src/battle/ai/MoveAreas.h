#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

enum class AreaType { Normal, SnipeAttack, SnipeGuard, Attack, Guard };

/// A horizontal rectangle that bots may walk to.
struct MoveAreaNode {
    AreaType _areaType = AreaType::Normal;
    Vector3 _size, _pos;
    /// Relative probability that bots choose this area.
    int32_t _weight = 0;
    /// Bots that may use the area. Contains the IDs of their rows in the table AIInfos. Ignored if `_isPublicAllAI` is
    /// true.
    std::vector<int32_t> _moveabelAiList;
    /// The camp that may use the area; 0 if all camps may.
    int32_t _camp = 0;
    bool _isGoal = false;
    bool _isPublicAllAI = false;

    FIELDS(MoveAreaNode, _areaType, _size, _pos, _weight, _moveabelAiList, _camp, _isGoal, _isPublicAllAI)

    /// Picks a random point on the navigation mesh in the area. If there is none, sets `point` to the area's centre and
    /// returns false.
    bool PickRandomPoint(Vector3& point) const;
};

/// The areas of a map. Loaded from the asset "MapInfos/{scene}_areas".
struct MoveAreasInfo {
    std::vector<MoveAreaNode> _infos;
    int32_t _totalWeight = 0;

    FIELDS(MoveAreasInfo, _infos, _totalWeight)
};

}  // namespace Quillory
