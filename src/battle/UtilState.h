#pragma once

#include <cstdint>

#include "engine/base/Runtime.h"

namespace Quillory {

/// What the battle and the scripts tell each other through `Util`. It lasts for the whole run.
struct UtilState {
    /// Whether the opening of the running battle is over.
    bool isSceneInitOver = false;
    /// Whether what hides the local player is made see-through.
    bool openOcclusionCulling = false;
    /// Whether a dizzy animation plays.
    bool isInDizzy = false;
    int32_t hitHeadCount = 0;
    /// The sum of the local player's skill damage, as the server last told it.
    int32_t totalDamage = 0;
    /// The tag of the sound that an animation last started.
    uint32_t audioIndex = 0;
    int64_t lobbyId = 0;
    int64_t playerId = 0;
};

inline UtilState& SharedWithScripts() {
    return Runtime::State<UtilState>();
}

/// Battles are never played without models.
constexpr bool IsOnlyScene() {
    return false;
}

/// The action with which a gold coin appears; 0 when the game config names none.
int32_t GetGoldCoinBornActionID();

}  // namespace Quillory
