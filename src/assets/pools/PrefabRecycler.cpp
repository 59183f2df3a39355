/*
 * Keeps at most one hidden object per path in each of two maps: `_prefabs`, which is emptied when
 * the group changes, and `_dontDestroyPrefabs`, which isn't. A key with a null value means that
 * the path is registered but has no hidden object at the moment. Prewarming and recycling fill
 * this slot, and fetching empties it. `_recycleInterfaces` holds the components to notify for each
 * path. `Init` has to run first for the hidden objects to be placed under `_root`.
 */
#include "assets/pools/PrefabRecycler.h"

#include "assets/AssetServices.h"
#include "assets/Assets.h"
#include "assets/pools/IInstantiateManager.h"
#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/animation/Animation.h"
#include "engine/base/Debug.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/tween/Tween.h"

namespace Quillory {

namespace {

/// Position of the hidden objects, outside all scenes.
constexpr Vector3 kBinPosition{5000, 5000, 0};

void RunRoutine(Routine routine) {
    need(Manager::Get<CoroutineManager>(), "CoroutineManager").StartCoroutine(std::move(routine));
}

void Deactivate(SceneObject& object) {
    if (auto* animation = object.GetComponent<Animation>()) animation->Stop();
    object.SetActive(false);
}

}  // namespace

bool PrefabRecycler::Init() {
    _root = &SceneObject::Create("PrefabBin", &GetTransform());
    _root->GetTransform().SetPosition(kBinPosition);
    return true;
}

void PrefabRecycler::AddPrefab(const std::string& path, const std::string& group) {
    if (group.empty()) return Debug::LogError("PrefabRecycler: Prewarm group can't be none for {0}.", path);
    auto& paths = _prewarmGroups[group];
    // Each path is listed once per group, so enabling the group creates one object for it, however
    // often it was added.
    if (std::find(paths.begin(), paths.end(), path) == paths.end()) paths.push_back(path);
}

void PrefabRecycler::EnableRecycler(const std::string& group) {
    ClearRecycler();
    const auto found = _prewarmGroups.find(group);
    if (found == _prewarmGroups.end()) return;
    // Iterates over a copy, because creating objects can run component code that calls `AddPrefab`
    // and so reallocates the list.
    for (const std::string& path : std::vector(found->second)) Prewarm(path, group);
}

Routine PrefabRecycler::AsyncEnableRecycler(std::string group) {
    ClearRecycler();
    const auto found = _prewarmGroups.find(group);
    if (found == _prewarmGroups.end()) co_return;
    // The copy also survives the waits, during which other code may add paths. With seven paths,
    // the sixth isn't requested until one of the first five loads has finished.
    for (const std::string& path : std::vector(found->second)) {
        while (asyncLoadingCounter >= MaxAsyncLoadingCount) co_await NextFrame{};
        AsyncPrewarm(path, group);
    }
    while (asyncLoadingCounter > 0) co_await NextFrame{};
}

void PrefabRecycler::ClearRecycler() {
    // This removes the keys too. An object of the old group that is still in use is therefore
    // destroyed when it is recycled later, unless its path has been registered again.
    for (const auto& [path, object] : std::exchange(_prefabs, {})) {
        _recycleInterfaces.erase(path);
        if (!object) continue;
        object->Destroy();
        Assets::Release(path);
    }
}

void PrefabRecycler::Prewarm(const std::string& path, const std::string& group) {
    if (const auto* asset = Assets::Load<ObjectTemplate>(path)) return AddHidden(path, group, *asset);
    Assets::Release(path);
    Debug::LogError("PrefabRecycler: Can't prewarm {0}", path);
}

void PrefabRecycler::AsyncPrewarm(const std::string& path, const std::string& group) {
    // `AsyncEnableRecycler` limits the number of simultaneous loads.
    ++asyncLoadingCounter;
    const Ref<PrefabRecycler> self = this;
    // Captures copies, because the load may finish after the caller's strings are gone.
    const auto onLoaded = [self, path, group](AssetObject* loaded) {
        // The recycler may have been destroyed during the load.
        if (!self) return Assets::Release(path);
        // Counts down before the result is checked. If failed loads were still counted,
        // `AsyncEnableRecycler` would wait forever.
        --self->asyncLoadingCounter;

        const auto* asset = Assets::Cast<ObjectTemplate>(loaded);
        if (!asset) {
            Assets::Release(path);
            return Debug::LogError("PrefabRecycler: Can't prewarm {0}", path);
        }

        // Also load the textures, sprites and animations that the template uses.
        Runtime::State<AssetServices>().preloadAssetsOf(path, *asset);
        // Don't release the asset yet: the hidden object needs it until `ClearRecycler`.
        self->AddHidden(path, group, *asset);
    };
    Assets::LoadAsync<ObjectTemplate>(Asset::Listener(onLoaded), path);
}

void PrefabRecycler::AddHidden(const std::string& path, const std::string& group, const ObjectTemplate& asset) {
    SceneObject& object = *Make(asset);
    object.SetActive(false);
    // `[]` adds a missing key, so a prewarmed path can be recycled without being registered
    // separately.
    Ref<SceneObject>& slot = (group == DontDestroy ? _dontDestroyPrefabs : _prefabs)[path];
    if (slot) {
        // There is one object for each path, and each has its own reference to the asset.
        slot->Destroy();
        Assets::Release(path);
    }
    slot = &object;
    // Find the components to notify when the object is reused or recycled.
    ParseRecycleInterface(object, path);
}

SceneObject* PrefabRecycler::Make(const ObjectTemplate& asset) {
    auto& manager = need(Manager::Get<IInstantiateManager>(), "IInstantiateManager");
    SceneObject& object = manager.Instantiate(asset);
    if (_root) object.GetTransform().SetParent(&_root->GetTransform());
    return &object;
}

SceneObject* PrefabRecycler::Fetch(ObjectsByPath& objects, const std::string& path) {
    const auto found = objects.find(path);
    // Only the value is cleared. The key stays, so the object can be recycled under this path
    // again.
    const Ref<SceneObject> object = found == objects.end() ? nullptr : std::exchange(found->second, nullptr);
    // If the object was recycled in this frame, its animation is still being rewound: stop it.
    if (object) Deactivate(*object);
    return object.Get();
}

SceneObject* PrefabRecycler::CreateNew(const std::string& path) {
    if (const auto* asset = Assets::Load<ObjectTemplate>(path)) return Make(*asset);
    Assets::Release(path);
    Debug::LogError("PrefabRecycler: Can't create prefab from {0}", path);
    return nullptr;
}

SceneObject* PrefabRecycler::CreateWithPreserve(const std::string& path) {
    SceneObject* hidden = FetchGameObject(path);
    return hidden ? hidden : CreateNew(path);
}

SceneObject* PrefabRecycler::CreateDontDestroyWithPreserve(const std::string& path) {
    SceneObject* hidden = FetchDontDestroyGameObject(path);
    // Only reused objects are notified.
    if (!hidden) return CreateNew(path);
    ForEachInterface(path, [](RecycleInterface& component) { component.OnUse(); });
    return hidden;
}

void PrefabRecycler::ParseRecycleInterface(const SceneObject& obj, const std::string& path) {
    std::vector<Ref<Component>> found;
    for (const auto& component : obj.Components()) {
        // `RecycleInterface` doesn't derive from `Component`, so this cast finds classes that
        // inherit from both. The result is stored as a component reference, which lets
        // `ForEachInterface` skip components that were destroyed in the meantime.
        if (dynamic_cast<RecycleInterface*>(component.get())) found.emplace_back(component.get());
    }
    if (!found.empty()) _recycleInterfaces[path] = std::move(found);
}

template <class Call>
void PrefabRecycler::ForEachInterface(const std::string& path, Call&& call) {
    const auto found = _recycleInterfaces.find(path);
    if (found == _recycleInterfaces.end()) return;
    // Iterates over a copy, because a notified component may call `ClearRecycler`, which erases
    // the entry.
    for (const auto& component : std::vector(found->second)) {
        if (component) call(dynamic_cast<RecycleInterface&>(*component));
    }
}

void PrefabRecycler::Hide(const std::string& tag, ObjectsByPath& objects, SceneObject& obj) {
    // Overwrites the slot, so callers first check that it is empty. It has to be filled before
    // `RestoreAnimation` runs, which deactivates only objects that `IsHidden` finds.
    objects[tag] = &obj;
    Tween::KillAll(obj, /*withChildren=*/true);
    if (_root) obj.GetTransform().SetParent(&_root->GetTransform());
}

void PrefabRecycler::RecycleGameObject(const std::string& tag, SceneObject& obj) {
    const auto found = _prefabs.find(tag);
    if (found == _prefabs.end()) return obj.Destroy();
    if (found->second) {
        Debug::LogWarning("PrefabRecycler: Can't recycle. {0} already exist.", tag);
        // If the same object is recycled twice, it has to survive, because the slot refers to it.
        // Only a different object is surplus.
        if (found->second != &obj) obj.Destroy();
        return;
    }
    Hide(tag, _prefabs, obj);
    RunRoutine(RestoreAnimation(&obj));
}

void PrefabRecycler::RecycleDontDestroyGameObject(const std::string& tag, SceneObject& obj) {
    const auto found = _dontDestroyPrefabs.find(tag);
    if (found == _dontDestroyPrefabs.end()) return obj.Destroy();
    if (found->second) return Debug::LogError("PrefabRecycler: Can't recycle. {0} already exist.", tag);
    Hide(tag, _dontDestroyPrefabs, obj);
    // The components are notified before `RestoreAnimation` deactivates the object, but after its
    // tweens were killed and it was moved under `_root`.
    ForEachInterface(tag, [](RecycleInterface& component) { component.OnRecycle(); });
    RunRoutine(RestoreAnimation(&obj));
}

Routine PrefabRecycler::RestoreAnimation(Ref<SceneObject> obj) {
    if (const Ref<Animation> animation = obj ? obj->GetComponent<Animation>() : nullptr) {
        obj->SetActive(true);
        animation->Rewind();
        animation->Play();
        co_await NextFrame{};
    }
    // During the wait, the object may have been destroyed or fetched. For example, it is recycled
    // and fetched again in frame 10, and its new user activates it. In frame 11 it is in neither
    // map, so it is left alone rather than switched off while in use.
    if (obj && IsHidden(obj)) Deactivate(*obj);
}

bool PrefabRecycler::IsHidden(const Ref<SceneObject>& obj) const {
    const auto contains = [&](const ObjectsByPath& objects) {
        // Searches by object, because the routine doesn't know the path. Callers pass a living
        // object, as a null reference would match any empty slot.
        return std::ranges::any_of(objects, [&](const auto& entry) { return entry.second == obj; });
    };
    return contains(_prefabs) || contains(_dontDestroyPrefabs);
}

}  // namespace Quillory
