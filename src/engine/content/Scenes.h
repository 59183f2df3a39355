#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace Quillory {

class SceneTemplate;

/// Handle to a scene that is loaded or loading. Converts to false once the scene is unloaded. Two scenes with the same
/// name have different handles.
class Scene {
public:
    Scene() = default;

    explicit operator bool() const;
    /// Returns false while the scene is still loading.
    bool IsLoaded() const;
    /// Returns an empty name if the scene doesn't exist.
    std::string Name() const;
    /// Doesn't include objects with `DontDestroyOnLoad`.
    std::vector<SceneObject*> Roots() const;
    bool operator==(const Scene&) const = default;

private:
    friend class Scenes;

    explicit Scene(int32_t id) : mId(id) {}

    int32_t mId = -1;
};

enum class LoadSceneMode { Single, Additive };

/// Loads or unloads a scene over the next frames, even if the caller discards the pointer. To wait for the operation,
/// use `co_await UntilDone(operation)`.
class SceneOperation final : public AsyncOperation {
public:
    static constexpr float kReady = 0.9f;

    /// If false, loading stops at `kReady`, before any object of the scene is created. Other scenes can still be
    /// loaded.
    bool allowSceneActivation = true;

    bool Done() override { return mProgress == kDone; }
    float Progress() const { return mProgress; }
    /// Returns the scene, which exists as soon as loading starts. Returns an empty handle if loading has failed.
    Scene GetScene() const { return mScene; }

private:
    friend class Scenes;

    static constexpr float kDone = 1;

    bool IsUnloading() const { return !mMode; }

    Scene mScene;
    /// How the new scene is loaded. Empty if the operation unloads a scene.
    std::optional<LoadSceneMode> mMode;
    float mProgress = 0;
};

/// The loaded scenes. Each root object belongs to a scene and is destroyed with that scene, unless the object has
/// `DontDestroyOnLoad`. New root objects are added to the active scene. When the program starts, there is one empty
/// scene, called "Entry".
class Scenes {
public:
    /// Returns null if there is no such scene. The template is kept until the scene is unloaded.
    using Finder = Delegate<std::shared_ptr<const SceneTemplate>(const std::string& name)>;
    /// Sets the function that loads scenes from the bundles. Called at startup.
    static void SetFinder(const Finder& finder);

    /// Loads a scene. In mode `Single`, the new scene replaces all others and becomes the active one. If loading fails,
    /// an error is logged, the operation ends, and the other scenes stay loaded.
    static std::shared_ptr<SceneOperation> LoadAsync(const std::string& name,
                                                     LoadSceneMode mode = LoadSceneMode::Single);
    /// Unloads a scene. If it was the active scene, the newest remaining scene becomes active. If the scene isn't
    /// loaded, the returned operation is already done.
    static std::shared_ptr<SceneOperation> UnloadAsync(Scene scene);

    /// Returns the loaded scenes, in the order in which they started to load.
    static std::vector<Scene> Loaded();
    /// Returns the first loaded scene with this name or, if there is none, one that is loading.
    static Scene Find(std::string_view name);
    static Scene Active();
    /// Returns false if the scene isn't loaded.
    static bool SetActive(Scene scene);
    /// Returns the object's scene, or an empty handle if the object has `DontDestroyOnLoad`.
    static Scene Of(const SceneObject& object);

    /// Returns free heap memory to the operating system.
    static void ReleaseFreeMemory();

private:
    friend class Scene;
    struct State;

    /// First step of loading a scene: finds its template. If this fails, logs an error and ends the operation.
    static void Read(SceneOperation& load);
    /// Last step of loading a scene: creates its objects and, in mode `Single`, unloads all other scenes.
    static void Activate(SceneOperation& load);
    /// Destroys the scene's objects immediately. If the scene is active, the last loaded of the others becomes active.
    static void Unload(Scene scene);
};

}  // namespace Quillory
