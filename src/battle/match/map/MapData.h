#pragma once

#include <optional>

#include "engine/content/FieldList.h"

namespace Quillory {

/// An object that stands in a cell. Rotations are Euler angles.
struct MapObjectInfo {
    /// The object's row of `MapItemInfos`.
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
    /// The collider's box in its object's space.
    Vector3 center, size;
};

/// All colliders of a map.
struct ColliderTransform {
    std::vector<BoxColliderTransform> boxColliderTransform;
};

/// These two read a whole file, and throw `Error` for a broken one. A null object or array counts as empty.
MapSplitInfo ReadMapSplitInfo(std::string_view bytes);
ColliderTransform ReadColliderTransform(std::string_view bytes);

/// A kind of object that cells show.
struct MapItemInfo {
    int32_t _iID = 0;
    std::string Name_;
    std::string Path_;
    /// How many objects are kept ready; 0 for a row that is not used.
    int32_t MaxCount_ = 0;

    FIELDS(MapItemInfo, _iID, Name_, Path_, MaxCount_)
};

/// The asset with all kinds of objects.
struct MapItemInfos {
    std::vector<MapItemInfo> _infoList;

    FIELDS(MapItemInfos, _infoList)
};

}  // namespace Quillory
