#pragma once

#include "assets/update/VersionUpdateWindow.h"

namespace Quillory {

/// Runs the update, which ends with the entry into the game. Lies on the root of the update screen.
class ResUpdateManager final : public Component {
public:
    static ResUpdateManager& Current();
    static VersionUpdateWindow& Window() { return *Current().versionUpdateWindow; }
    /// Goes to the version check, or straight on to the game in a build without hot update.
    static void CheckVersions();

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

    /// After how many drawn frames a screen is no danger any more.
    static constexpr int kFramesOfTrial = 60;
    int mFrames = 0;
};

}  // namespace Quillory
