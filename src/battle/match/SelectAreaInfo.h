#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Where players may land in a battle royale: a square of `rowNum` by `rowNum` points; one asset a map.
struct SelectAreaInfo {
    int32_t rowNum = 0;
    /// Metres from point to point.
    int32_t gridLength = 0;
    int32_t teamLimit = 0;
    int32_t offDis = 0;
    /// The action that starts the landing.
    int32_t landActionId = 0;

    FIELDS(SelectAreaInfo, rowNum, gridLength, teamLimit, offDis, landActionId)
};

}  // namespace Quillory
