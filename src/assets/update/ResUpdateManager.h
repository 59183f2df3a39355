#pragma once

#include "assets/update/VersionUpdateWindow.h"

namespace Quillory {

/// On the root of the update screen: runs the update, which ends with the entry into the game.
class ResUpdateManager final : public Component {
public:
    static ResUpdateManager& Current();

    std::unique_ptr<VersionUpdateWindow> versionUpdateWindow;
    VersionUpdateLocalizationConfig versionUpdateLocalizationConfig;

    /// Gives the update screen's bundle back.
    void Clear();
    void OpenAgeTipWindow();

protected:
    void Start() override;
    void Update() override;

private:
    Routine Run();
};

}  // namespace Quillory
