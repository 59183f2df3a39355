#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

struct openShowPLayerInfo {
    int32_t campIndex = 0;
    int32_t playerIndex = 0;
    Vector3 position;
    /// The player's rotation as it travels: each part plus 1, times 100. All zero for none.
    Vector4 direction;

    FIELDS(openShowPLayerInfo, campIndex, playerIndex, position, direction)
};

struct OpenShowCampInfo {
    int32_t campIndex = 0;
    std::vector<openShowPLayerInfo> playerInfolist;

    FIELDS(OpenShowCampInfo, campIndex, playerInfolist)
};

/// Where the players stand in a battle's opening; one asset a map. Camps and players go by their order in the lists.
struct IngameOpenShowInfos {
    std::vector<OpenShowCampInfo> campInfoList;

    FIELDS(IngameOpenShowInfos, campInfoList)
};

}  // namespace Quillory
