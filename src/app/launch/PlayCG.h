#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillory {

/// The first thing that runs: starts the services, clears what an older installation downloaded, plays the intro and
/// shows the update screen.
class PlayCG final : public Component {
public:
    static constexpr const char* kUpdateBundle = "assets/res/prefab/ui2/window/versionupdate/versionupdate.vessand";
    static constexpr const char* kUpdateAsset = "assets/res/prefab/ui2/window/versionupdate/versionupdate.prefab";

protected:
    void Start() override;

private:
    Routine PlayMovice();
    Routine clearPersistentData();
    void ShowUpdate();
};

}  // namespace Quillory
