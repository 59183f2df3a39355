#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

struct openShowPLayerInfo {
    int32_t campIndex = 0;
    int32_t playerIndex = 0;
    Vector3 position;
    /// The player's rotation as a quaternion, encoded as in messages: each component plus 1, times 100. All zero if no
    /// rotation is given.
    Vector4 direction;

    FIELDS(openShowPLayerInfo, campIndex, playerIndex, position, direction)
};

struct OpenShowCampInfo {
    int32_t campIndex = 0;
    std::vector<openShowPLayerInfo> playerInfolist;

    FIELDS(OpenShowCampInfo, campIndex, playerInfolist)
};

/// Positions of the players in the opening sequence of a battle. There is one asset per map. The first camp of the
/// match receives the first entry of `campInfoList`, the first player of a camp the first entry of `playerInfolist`,
/// and so on.
struct IngameOpenShowInfos {
    std::vector<OpenShowCampInfo> campInfoList;

    FIELDS(IngameOpenShowInfos, campInfoList)
};

}  // namespace Quillory
