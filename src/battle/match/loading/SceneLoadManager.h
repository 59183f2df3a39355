#pragma once

#include "core/managers/IManager.h"
#include "engine/content/Scenes.h"

namespace Quillory {

/// Loads scenes from their bundles. When a scene has been loaded, the earlier ones are unloaded. One scene can be
/// preloaded: it isn't activated until a battle needs it.
class SceneLoadManager final : public IManager, public Tracked {
public:
    using LoadedCallback = OwnedDelegate<void(Scene, LoadSceneMode)>;
    using FailedCallback = OwnedDelegate<void(bool isSuperseded)>;

    SceneLoadManager();
    ~SceneLoadManager() override;

    bool Init() override { return true; }
    void Terminate() override {}

    /// Preloads a scene, and cancels any other preload.
    Routine PreLoadScene(std::string sceneName);
    void ClearPreLoad();

    /// Loads a scene additively, using the preloaded one if it matches. Calls `failed` if a later load replaces this
    /// one, or if the scene can't be loaded. Only the latter is logged as an error.
    Routine LoadBattleScene(std::string sceneName, LoadedCallback loaded, FailedCallback failed);
    /// Loads a scene with the given `LoadSceneMode`. Never uses the preloaded scene. Calls `loaded` or `failed` in the
    /// same cases as `LoadBattleScene`.
    void LoadScene(const std::string& sceneName, LoadSceneMode mode, const LoadedCallback& loaded,
                   const FailedCallback& failed = {});

private:
    class Load;

    void Run(Routine routine);
    Routine LoadSceneCoroutine(std::shared_ptr<Load> load, LoadedCallback loaded, FailedCallback failed);
    Routine CancelLoad(std::shared_ptr<Load> load);

    /// The scene that is being preloaded.
    std::shared_ptr<Load> mLoadingMap;
    /// The scene that was requested last, while it is loading.
    std::weak_ptr<Load> mNewest;
    /// Counters that increase with each request to preload or load a scene. If a routine sees that its counter has
    /// changed, its own request is outdated.
    uint64_t mPreloads = 0;
    uint64_t mLoads = 0;
};

}  // namespace Quillory
