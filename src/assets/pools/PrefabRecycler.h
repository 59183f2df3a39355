#pragma once

#include "core/managers/IManager.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

class AssetObject;

/// A component that is notified when its object is reused or recycled.
class RecycleInterface {
public:
    virtual ~RecycleInterface() = default;

    virtual void OnUse() = 0;
    virtual void OnRecycle() = 0;
};

/// Keeps one hidden object for each template path, so that it can be reused. Objects are prepared in groups, and
/// enabling a group destroys the objects of the previous one, except those of the group "DontDestroy". Objects are
/// returned inactive: the caller has to position and activate them. This class is unused: the game uses `PooledObject`
/// instead.
class PrefabRecycler final : public Component, public IManager {
public:
    static constexpr const char* DontDestroy = "DontDestroy";
    static constexpr int MaxAsyncLoadingCount = 5;

    bool Init() override;
    void Terminate() override {}

    void AddPrefab(const std::string& path, const std::string& group);
    /// Registers a path, so that its objects can be recycled. Doesn't create an object yet.
    void RegisterInStage(const std::string& path) { _prefabs.try_emplace(path); }
    void RegisterOutStage(const std::string& path) { _dontDestroyPrefabs.try_emplace(path); }

    /// Destroys the objects of the previous group, and creates those of the given one.
    void EnableRecycler(const std::string& group);
    /// Does the same as `EnableRecycler`, but spreads the work over several frames.
    Routine AsyncEnableRecycler(std::string group);
    void ClearRecycler();
    /// Loads the template at `path`, and creates a hidden object from it, which `CreateWithPreserve` returns later.
    void Prewarm(const std::string& path, const std::string& group);
    /// Loads the template at `path` asynchronously, and creates a hidden object from it, which `CreateWithPreserve`
    /// returns later.
    void AsyncPrewarm(const std::string& path, const std::string& group);

    /// Returns the hidden object for a path or, if there is none, a new object. Null if there is no template at the
    /// path.
    SceneObject* CreateWithPreserve(const std::string& path);
    SceneObject* CreateDontDestroyWithPreserve(const std::string& path);
    /// Returns the hidden object for a path. Null if there is none.
    SceneObject* FetchGameObject(const std::string& path) { return Fetch(_prefabs, path); }
    SceneObject* FetchDontDestroyGameObject(const std::string& path) { return Fetch(_dontDestroyPrefabs, path); }

    /// Hides the object for reuse. Destroys it instead if its path isn't registered or already has a hidden object.
    void RecycleGameObject(const std::string& tag, SceneObject& obj);
    /// Hides the object for reuse, or destroys it if its path isn't registered. If the path already has a hidden
    /// object, logs an error and doesn't change `obj`.
    void RecycleDontDestroyGameObject(const std::string& tag, SceneObject& obj);

    /// Finds the object's components that implement `RecycleInterface`, so that they can be notified when the object
    /// for this path is reused or recycled.
    void ParseRecycleInterface(const SceneObject& obj, const std::string& path);

    /// Rewinds the object's animation, which takes one frame, and then deactivates the object.
    Routine RestoreAnimation(Ref<SceneObject> obj);

private:
    using ObjectsByPath = std::map<std::string, Ref<SceneObject>>;

    static SceneObject* Fetch(ObjectsByPath& objects, const std::string& path);
    bool IsHidden(const Ref<SceneObject>& obj) const;
    SceneObject* CreateNew(const std::string& path);
    SceneObject* Make(const ObjectTemplate& asset);
    /// Creates a hidden object, which is returned when the next object for this path is needed. Replaces the previous
    /// one. The objects of the group "DontDestroy" are kept separately, because `EnableRecycler` doesn't destroy them.
    void AddHidden(const std::string& path, const std::string& group, const ObjectTemplate& asset);
    void Hide(const std::string& tag, ObjectsByPath& objects, SceneObject& obj);
    template <class Call>
    void ForEachInterface(const std::string& path, Call&& call);

    Ref<SceneObject> _root;
    ObjectsByPath _prefabs;
    ObjectsByPath _dontDestroyPrefabs;
    std::map<std::string, std::vector<Ref<Component>>> _recycleInterfaces;
    std::map<std::string, std::vector<std::string>> _prewarmGroups;
    /// Number of templates that `AsyncPrewarm` is currently loading.
    int asyncLoadingCounter = 0;
};

}  // namespace Quillory
