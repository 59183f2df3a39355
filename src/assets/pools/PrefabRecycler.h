#pragma once

#include "core/managers/IManager.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

class AssetObject;

/// A component of a kept object that wants to know of its use.
class RecycleInterface {
public:
    virtual ~RecycleInterface() = default;

    virtual void OnUse() = 0;
    virtual void OnRecycle() = 0;
};

/// Keeps one hidden object a path at hand. Those of a stage belong to a group and go when a group is enabled; those of
/// the group "DontDestroy" stay. Objects are handed out inactive: the caller places and activates them.
/// Nothing in the game takes any: it borrows from the `AssetPoolManager`, by `LentObject`.
class PrefabRecycler final : public Component, public IManager {
public:
    static constexpr const char* DontDestroy = "DontDestroy";
    static constexpr int MaxAsyncLoadingCount = 5;

    bool Init() override;
    void Terminate() override {}

    void AddPrefab(const std::string& path, const std::string& group);
    /// Makes a path known without an object.
    void RegisterInStage(const std::string& path) { _prefabs.try_emplace(path); }
    void RegisterOutStage(const std::string& path) { _dontDestroyPrefabs.try_emplace(path); }

    /// Makes the objects of a group, in place of those of the last one; at once, or over frames.
    void EnableRecycler(const std::string& group);
    Routine AsyncEnableRecycler(std::string group);
    void ClearRecycler();
    void Prewarm(const std::string& path, const std::string& group);
    void AsyncPrewarm(const std::string& path, const std::string& group);

    /// The kept object, else a new one; none when there is no such template.
    SceneObject* CreateWithPreserve(const std::string& path);
    SceneObject* CreateDontDestroyWithPreserve(const std::string& path);
    /// The kept object, if there is one.
    SceneObject* FetchGameObject(const std::string& path) { return Fetch(_prefabs, path); }
    SceneObject* FetchDontDestroyGameObject(const std::string& path) { return Fetch(_dontDestroyPrefabs, path); }

    /// Keeps the object if its path is registered and free; otherwise it is destroyed, but a second one of
    /// "DontDestroy" is left alone.
    void RecycleGameObject(const std::string& tag, SceneObject& obj);
    void RecycleDontDestroyGameObject(const std::string& tag, SceneObject& obj);

    /// Remembers who in the kept object of a path wants to know of its use.
    void ParseRecycleInterface(const SceneObject& obj, const std::string& path);

    /// Switches a kept object off, after a frame in which its animation goes back to the start.
    Routine RestoreAnimation(Ref<SceneObject> obj);

private:
    using Kept = std::map<std::string, Ref<SceneObject>>;

    static SceneObject* Fetch(Kept& kept, const std::string& path);
    bool IsKept(const Ref<SceneObject>& obj) const;
    SceneObject* CreateNew(const std::string& path);
    SceneObject* Make(const ObjectTemplate& asset);
    void Keep(const std::string& path, const std::string& group, const ObjectTemplate& asset);
    void Hide(const std::string& tag, Kept& kept, SceneObject& obj);
    template <class Call>
    void ForEachInterface(const std::string& path, Call&& call);

    Ref<SceneObject> _root;
    Kept _prefabs;
    Kept _dontDestroyPrefabs;
    std::map<std::string, std::vector<Ref<Component>>> _recycleInterfaces;
    std::map<std::string, std::vector<std::string>> _prewarmGroups;
    int asyncLoadingCounter = 0;
};

}  // namespace Quillory
