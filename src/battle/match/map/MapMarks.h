#pragma once

#include "engine/animation/Animation.h"
#include "engine/content/FieldList.h"

namespace Quillory {

// What a map's maker marks in it and the battle reads.

/// The points of a map's areas; an asset.
struct AreaPointInfo {
    std::vector<Vector3> positions;

    FIELDS(AreaPointInfo, positions)
};

/// Where drops appear; one asset a map. The server numbers the points from 1.
struct DropEntityBornPointInfo {
    std::vector<Vector3> positions;

    FIELDS(DropEntityBornPointInfo, positions)
};

class ManholeCovers final : public Component {
public:
    std::vector<Ref<Animation>> CoverAnimations;
    std::vector<bool> IsCoverOpen;

    FIELDS(ManholeCovers, CoverAnimations, IsCoverOpen)
};

}  // namespace Quillory
