#pragma once

#include "engine/scene/Component.h"

namespace Quillory {

/// On the launcher's scene object once the game was entered: drives the network each frame, and passes on the back key
/// and the application's pause.
class GameCoreECS final : public Component {
protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;
    void OnApplicationPause(bool paused) override;
};

}  // namespace Quillory
