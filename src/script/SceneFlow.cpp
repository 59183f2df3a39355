#include "assets/Bundles.h"
#include "assets/update/Downloads.h"
#include "battle/match/loading/SceneLoadManager.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/lua/binding/ScriptFunction.h"
#include "core/managers/GlobalConst.h"
#include "core/managers/Manager.h"
#include "core/strings/StringFunctions.h"
#include "core/tasks/CoroutineManager.h"
#include "ui/framework/stages/StageManager.h"

namespace Quillory {

namespace {

/// The scene load that a script is waiting for. There is at most one at a time.
struct LevelLoad : Tracked {
    /// Called with the scene's root objects once the scene is loaded. Empty if no script is waiting for a scene.
    ScriptFunction m_CallBackToLua;

    void LoadLevelCallback(Scene scene, LoadSceneMode mode) {
        // In the other mode, `Single`, the new scene is already active.
        if (mode == LoadSceneMode::Additive) Scenes::SetActive(scene);
        try {
            m_CallBackToLua(scene.Roots());
        } catch (const std::exception& error) {
            Debug::LogError("LoadLevelCallback error: {0}", error.what());
        }
        EndWait();
    }
    /// Lets scripts load the next scene.
    void EndWait() { m_CallBackToLua = nullptr; }
};

SceneLoadManager& SceneLoader() {
    return need(Manager::Get<SceneLoadManager>(), "scene loader");
}

/// Ends the program if a downloaded scene is damaged and the player hasn't reached the lobby yet, because the scripts
/// would wait for the scene forever. The next start ignores the downloads, and so avoids the problem.
void FailStartIfDamaged(const std::string& scene) {
    const std::string bundle = Format(Bundles::BUNDLENAME_SCENE, LowerCase(scene));
    if (Bundles::AssetBundleURLDelegate(Bundles::RemapVariantName(bundle)).empty() || Downloads::MustIgnore()) return;
    const auto* stages = Manager::Get<StageManager>();
    if (stages && stages->IsExist(Runtime::State<GlobalConst>().LobbyStage.StageName)) return;
    Downloads::FailStart(Format("The game cannot start: its scene {0} is damaged", scene));
}

/// Loads a scene for a script, and makes it the active scene. Then calls `fun` with the scene's root objects, unless
/// `fun` is empty. Logs an error if a script is still waiting for another scene.
void LoadLevel(const std::string& scene, LoadSceneMode mode, const ScriptFunction& fun) {
    LevelLoad& load = Runtime::State<LevelLoad>();
    if (load.m_CallBackToLua)
        return Debug::LogError("LoadLevel Twice!! The First doesn't Load Finished. name: {0}", scene);

    if (!fun) {
        // No script is waiting for this scene, so the game can go on if it is damaged. Don't call `EndWait` afterwards:
        // by then, a script may be waiting for a later scene.
        const auto loaded = [](Scene newScene, LoadSceneMode) { Scenes::SetActive(newScene); };
        return SceneLoader().LoadScene(scene, mode, {&load, loaded});
    }

    load.m_CallBackToLua = fun;
    // `isSuperseded` is true if the load was cancelled because another scene has been requested since.
    const auto failed = [&load, scene](bool isSuperseded) {
        load.EndWait();
        if (!isSuperseded) FailStartIfDamaged(scene);
    };
    SceneLoader().LoadScene(scene, mode, Bind<&LevelLoad::LoadLevelCallback>(&load), {&load, failed});
}

void PreLoadLevel(const std::string& scene) {
    need(Manager::Get<CoroutineManager>(), "routines").StartCoroutine(SceneLoader().PreLoadScene(scene));
}

void CancelLevelLoad() {
    SceneLoader().ClearPreLoad();
}

}  // namespace

SCRIPT_TABLE(Util) {
    exports.Function<&LoadLevel>();
    exports.Function<&PreLoadLevel>();
    exports.Function<&CancelLevelLoad>();
}

}  // namespace Quillory
