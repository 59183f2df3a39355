#pragma once

#include "core/managers/IManager.h"
#include "engine/content/Scenes.h"

namespace Quillory {

/// Loads scenes through their bundles. When one is there, those that came before it are unloaded. One scene may be
/// loaded ahead and held back, for a battle to take it over.
class SceneLoadManager final : public IManager, public Tracked {
public:
    using Loaded = OwnedDelegate<void(Scene, LoadSceneMode)>;
    using Failed = OwnedDelegate<void(bool isOvertaken)>;

    SceneLoadManager();
    ~SceneLoadManager() override;

    bool Init() override { return true; }
    void Terminate() override {}

    /// Loads a scene ahead, in place of another one that is being loaded ahead.
    Routine PreLoadScene(std::string sceneName);
    void ClearPreLoad();

    /// Loads a scene beside the others. `failed` hears of one that cannot be had, which is an error line too, and of
    /// one that a later load has overtaken.
    Routine LoadBattleScene(std::string sceneName, Loaded loaded, Failed failed);
    /// The same in either mode, but never takes a preload over.
    void LoadScene(const std::string& sceneName, LoadSceneMode mode, const Loaded& loaded, const Failed& failed = {});

private:
    class Load;

    void Run(Routine routine);
    Routine LoadSceneCoroutine(std::shared_ptr<Load> load, Loaded loaded, Failed failed);
    Routine CancelLoad(std::shared_ptr<Load> load);

    /// The scene that is loaded ahead.
    std::shared_ptr<Load> mLoadingMap;
    /// How many preloads and loads were asked for.
    uint64_t mPreloads = 0;
    uint64_t mLoads = 0;
};

}  // namespace Quillory
