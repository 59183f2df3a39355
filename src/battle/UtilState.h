#pragma once

#include <cstdint>

#include "engine/base/Runtime.h"

namespace Quillory {

/// Values that the battle and the scripts share through `Util`. They are kept until the game exits.
struct UtilState {
    /// Whether the opening sequence of the current battle is over.
    bool isSceneInitOver = false;
    /// Whether objects that hide the local player are made transparent.
    bool openOcclusionCulling = false;
    /// Whether a dizzy animation is playing.
    bool isInDizzy = false;
    int32_t hitHeadCount = 0;
    /// Total skill damage of the local player, as last sent by the server.
    int32_t totalDamage = 0;
    /// Identifies the last voice clip that an animation has started, so that the next one can stop it. 0 if there is
    /// none.
    uint32_t audioIndex = 0;
    int64_t lobbyId = 0;
    int64_t playerId = 0;
};

inline UtilState& SharedWithScripts() {
    return Runtime::State<UtilState>();
}

/// Returns whether to show the scene without actors. This isn't supported, so the result is always false.
constexpr bool IsOnlyScene() {
    return false;
}

/// Returns the ID of the action that runs while a gold coin appears, or 0 if the game config defines none.
int32_t GetGoldCoinBornActionID();

}  // namespace Quillory
