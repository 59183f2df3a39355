#pragma once

#include <string>

#include "engine/base/Delegate.h"
#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;

/// Callbacks for functions that the battle needs, but can't call directly, because they belong to other parts of the
/// game, such as the UI. The app sets them at start-up. Tests set their own. Access them with
/// `Runtime::State<BattleServices>()`.
struct BattleServices {
    /// Plays the effect with this asset path, and removes it when it has finished.
    Delegate<void(const std::string& path, GameEntity& owner, const Vector3& position, const Vector3& forward)>
        addEffect;
    /// Opens the windows of the current game mode.
    Delegate<void(int32_t rankScore)> showIngameWindow;
    /// Called when the match starts, to start measuring the frame rate.
    Delegate<void()> startFrameRateSampling;
    /// Called when the device's back key is pressed. Asks the player whether to quit the game. If the platform's SDK
    /// has its own dialog for this, shows that dialog, otherwise one of the scripts' windows.
    Delegate<void()> onClickBack;
    /// Leaves the battle and returns to the lobby.
    Delegate<void()> backToLobby;
};

}  // namespace Quillory
