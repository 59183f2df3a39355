#pragma once

#include <optional>

#include "engine/content/FieldList.h"

namespace Quillory {

/// An object in a cell of the map. Rotations are Euler angles.
struct MapObjectInfo {
    /// ID of the object's type in `MapItemInfos`.
    int32_t prefabIndex = 0;
    Vector3 position, rotation, scale;

    std::string ToString() const;
};

/// One cell of a map.
struct MapSplitInfo {
    std::vector<MapObjectInfo> objList;
};

struct BoxColliderTransform {
    Vector3 position, rotation, scale;
    std::string mStrTag;
    int32_t mLayer = 0;
    /// The box in the local space of its object.
    Vector3 center, size;
};

/// All colliders of a map.
struct ColliderTransform {
    std::vector<BoxColliderTransform> boxColliderTransform;
};

// Both functions read a whole file, and throw `Error` if it is malformed. A null object or array is treated as empty.
MapSplitInfo ReadMapSplitInfo(std::string_view bytes);
ColliderTransform ReadColliderTransform(std::string_view bytes);

/// A type of object that cells can contain.
struct MapItemInfo {
    int32_t _iID = 0;
    std::string Name_;
    std::string Path_;
    /// Number of objects to create in advance. If it is 0, objects of this type aren't shown.
    int32_t MaxCount_ = 0;

    FIELDS(MapItemInfo, _iID, Name_, Path_, MaxCount_)
};

/// Asset that lists the types of objects on a map.
struct MapItemInfos {
    std::vector<MapItemInfo> _infoList;

    FIELDS(MapItemInfos, _infoList)
};

}  // namespace Quillory
