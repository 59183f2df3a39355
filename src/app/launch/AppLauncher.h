#pragma once

#include "core/tasks/LoadingTask.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Starts the game: managers, bundles, scripts and the first stage. If this fails, logs the reason and quits the game.
/// The launcher's object exists for the whole run.
class AppLauncher : public Component {
public:
    /// Name of the group to which all managers belong.
    static constexpr const char* kGroup = "global";
    static constexpr const char* kEntryScript = "Logic/LuaMain";

    static std::string GetLauncherWindowXMLPath() { return "Profile/PreWindow"; }
    static std::string GetGameWindowXMLPath() { return "Profile/Window"; }

    /// Quits the game. Called by the host application.
    void Quit();
    /// Called by the host application after the player's stored preferences were lost. Chooses the language again, but
    /// the texts only change at the next start.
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

/// Scenes and templates refer to the launcher by this class name.
class Startup final : public AppLauncher {};

}  // namespace Quillory
