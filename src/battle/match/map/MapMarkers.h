#pragma once

#include "engine/animation/Animation.h"
#include "engine/content/FieldList.h"

namespace Quillory {

// Marks that map authors place in a map, and that the battle reads.

/// Asset with the positions of a map's areas.
struct AreaPointInfo {
    std::vector<Vector3> positions;

    FIELDS(AreaPointInfo, positions)
};

/// Positions where drops appear. There is one asset per map. The server numbers the positions from 1.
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
