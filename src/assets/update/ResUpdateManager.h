#pragma once

#include "assets/update/VersionUpdateWindow.h"

namespace Quillory {

/// Runs the update, then enters the game. Attached to the root of the update screen.
class ResUpdateManager final : public Component {
public:
    static ResUpdateManager& Current();
    static VersionUpdateWindow& Window() { return *Current().versionUpdateWindow; }
    /// Starts the version check or, in a build without hot update, enters the game.
    static void CheckVersions();

    std::unique_ptr<VersionUpdateWindow> versionUpdateWindow;
    VersionUpdateLocalizationConfig versionUpdateLocalizationConfig;

    /// Releases the bundle of the update screen.
    void Clear();
    void OpenAgeTipWindow();

protected:
    void Start() override;
    void Update() override;

private:
    /// Prepares the update screen, then goes to the first state of the update.
    Routine Run();

    /// The update screen counts as working once it has been shown for this many frames; see `UpdateTrial`.
    static constexpr int kTrialFrames = 60;
    int mFrames = 0;
};

}  // namespace Quillory
