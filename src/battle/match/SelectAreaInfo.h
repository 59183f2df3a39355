#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Landing areas of a battle royale: a square grid of `rowNum` by `rowNum` points. There is one asset per map.
struct SelectAreaInfo {
    int32_t rowNum = 0;
    /// Distance between neighbouring points in metres.
    int32_t gridLength = 0;
    int32_t teamLimit = 0;
    int32_t offDis = 0;
    /// The action that starts the landing.
    int32_t landActionId = 0;

    FIELDS(SelectAreaInfo, rowNum, gridLength, teamLimit, offDis, landActionId)
};

}  // namespace Quillory
