#pragma once

#include <string>

#include "engine/base/Delegate.h"
#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;

/// What the battle needs of others. They put their own in at start-up, tests a fake:
/// `Runtime::State<BattleServices>()`.
struct BattleServices {
    /// Shows the effect at this asset path, at a place and facing forward, until it ends by itself.
    Delegate<void(const std::string& path, GameEntity& owner, const Vector3& position, const Vector3& forward)>
        addEffect;
    /// Opens the windows of the running mode.
    Delegate<void(int32_t rankScore)> showIngameWindow;
    /// Told when the fight has started: from here on the frame rate counts for the report.
    Delegate<void()> startFrameRateSampling;
    /// Handles the device's back key: with the channel's exit dialog, or the scripts' question.
    Delegate<void()> onClickBack;
    /// Leaves the battle's stage.
    Delegate<void()> backToLobby;
};

}  // namespace Quillory
