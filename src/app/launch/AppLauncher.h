#pragma once

#include "core/tasks/LoadingTask.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Starts the game: the managers, the bundles, the scripts, the first stage. Its object stays for the whole run. A
/// start that cannot go on ends the program with the reason.
class AppLauncher : public Component {
public:
    /// The group of every manager.
    static constexpr const char* kGroup = "global";
    static constexpr const char* kEntryScript = "Logic/LuaMain";

    static std::string GetLauncherWindowXMLPath() { return "Profile/PreWindow"; }
    static std::string GetGameWindowXMLPath() { return "Profile/Window"; }

    /// Ends the game on request of the outside.
    void Quit();
    /// The stored settings were lost: the texts are loaded anew.
    void StorageErrorHandler();
    METHODS(AppLauncher, Quit, StorageErrorHandler)

protected:
    void Start() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override;

private:
    void PrepareLauncherEnv();
    void LauncherStart();

    Routine OnParseBundle();
    void OnParseBundleFinish();
    void CheckCodePatch();
    Routine IE_CheckTsTestEnv();
    void OnInitGameManager();
    void InitLuaEnv();
    void OnLaunchFinished();
    void EnterGame();

    std::unique_ptr<LoadingTask> mLoading;
    bool mParsed = false;
};

/// The name under which scenes and templates attach the launcher.
class Startup final : public AppLauncher {};

}  // namespace Quillory
