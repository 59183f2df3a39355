#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace Quillory {

class SceneTemplate;

/// Names a scene that is loaded or on its way, and none once that is unloaded. Two of one name are different scenes.
class Scene {
public:
    Scene() = default;

    explicit operator bool() const;
    /// False while it is on its way.
    bool IsLoaded() const;
    /// Empty for none.
    std::string Name() const;
    /// Without those that stay when it goes.
    std::vector<SceneObject*> Roots() const;
    bool operator==(const Scene&) const = default;

private:
    friend class Scenes;

    explicit Scene(int32_t id) : mId(id) {}

    int32_t mId = -1;
};

enum class LoadSceneMode { Single, Additive };

/// A load or an unload, done at the start of later frames whether anybody keeps it or not: `co_await UntilDone(it)`.
class SceneOperation final : public RoutineStep {
public:
    static constexpr float kReady = 0.9f;

    /// While false, a load stops at `kReady`, and none of its objects exists. It holds up no other load.
    bool allowSceneActivation = true;

    bool Done() override { return mProgress == 1; }
    float Progress() const { return mProgress; }
    /// From the start of a load on; none once it has failed.
    Scene GetScene() const { return mScene; }

private:
    friend class Scenes;

    Scene mScene;
    /// None for an unload.
    std::optional<LoadSceneMode> mMode;
    float mProgress = 0;
};

/// The loaded scenes. Each root belongs to one, and ends with it unless it is kept; a new root joins the active one. A
/// run begins with the empty scene "Entry".
class Scenes {
public:
    /// None when there is no such scene. The pointer is kept until the scene is unloaded.
    using Finder = Delegate<std::shared_ptr<const SceneTemplate>(const std::string& name)>;
    /// The asset layer puts its own in.
    static void SetFinder(const Finder& finder);

    /// A single scene replaces all others and becomes the active one. A failed load is an error line, ends as done,
    /// and leaves the others as they are.
    static std::shared_ptr<SceneOperation> LoadAsync(const std::string& name,
                                                     LoadSceneMode mode = LoadSceneMode::Single);
    /// Done at once for one that is not loaded. After the active one, the newest that is left becomes active.
    static std::shared_ptr<SceneOperation> UnloadAsync(Scene scene);

    /// In the order in which their loads began.
    static std::vector<Scene> Loaded();
    /// The first loaded one of that name, else one on its way.
    static Scene Find(std::string_view name);
    static Scene Active();
    /// False for one that is not loaded.
    static bool SetActive(Scene scene);
    /// None for what stays when scenes change.
    static Scene Of(const SceneObject& object);

    /// Hands the heap's free memory back to the system.
    static void ReleaseFreeMemory();

private:
    friend class Scene;
    struct State;

    static void Read(SceneOperation& load);
    static void Activate(SceneOperation& load);
    static void Unload(Scene scene);
};

}  // namespace Quillory
