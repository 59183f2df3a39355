#pragma once

#include "engine/scene/Component.h"

namespace Quillory {

/// Attached to the launcher's scene object when the player enters the game. Updates the network each frame. Notifies
/// the game when the back key is pressed, and when the application is paused.
class GameCoreECS final : public Component {
protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;
    void OnApplicationPause(bool paused) override;
};

}  // namespace Quillory
