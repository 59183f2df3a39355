/*
 * Lends copies of one template and queues the returned ones, so that the copy that has been idle
 * longest is reused first. `AllocatedObject` clones only when the queue holds no living copy,
 * while returned and reserved copies both enter it through `AddIdle`. What `AddIdle` changes, the
 * layer and possibly the active state, has to be undone when the copy is lent again.
 */
#include "assets/pools/GameObjectAssetPool.h"

#include "assets/AssetServices.h"
#include "core/profiling/ProfilerSample.h"
#include "engine/scene/PostponeAwake.h"
#include "engine/scene/Layers.h"
#include "engine/tween/Tween.h"

namespace Quillory {

namespace {

// The match is case-sensitive and may fall anywhere in the path: "UI/GameOver" matches because of
// "Game", but "ui/game" doesn't.
bool _NeedSetActivePath(const std::string& path) {
    constexpr const char* kWords[] = {"PrefabManagement", "GFX", "SceneItem", "Game", "VARNO"};
    return std::any_of(std::begin(kWords), std::end(kWords),
                       [&](const char* word) { return path.find(word) != path.npos; });
}

}  // namespace

GameObjectAssetPool::GameObjectAssetPool(const std::string& path, ObjectTemplate asset)
    : assetObject(std::move(asset)),
      gameObjectOriginalLayer(assetObject.Layer()),
      mPoolLayer(Layers::NameToLayer("PoolItem")),
      mDeactivatesIdle(_NeedSetActivePath(path)) {}

PoolItem GameObjectAssetPool::AllocatedObject() {
    while (!deactiveObjects.empty()) {
        const Ref<SceneObject> object = deactiveObjects.front();
        deactiveObjects.pop_front();
        if (!object) continue;
        if (mDeactivatesIdle) object->SetActive(true);
        // Activating the object can run component code that destroys it, so the reference is
        // checked again.
        if (object) object->SetLayer(gameObjectOriginalLayer);
        return object.Get();
    }
    return Clone().Get();
}

void GameObjectAssetPool::DeallocatedObject(const PoolItem& lent) {
    SceneObject* object = lent.Object();
    // A second return of the same object is ignored. Two entries in the queue would lend one
    // object to two users.
    if (!object || IsObjectInPool(lent)) return;
    Tween::KillAll(*object, true);
    object->GetTransform().SetLocalPosition(OutScreenPosition);
    AddIdle(*object);
}

void GameObjectAssetPool::ReserveObject(int count) {
    for (int i = 0; i < count; ++i) {
        if (const auto object = Clone()) AddIdle(*object);
    }
}

bool GameObjectAssetPool::IsObjectInPool(const PoolItem& lent) const {
    const Ref<SceneObject> object = lent.Object();
    return object && std::find(deactiveObjects.begin(), deactiveObjects.end(), object) != deactiveObjects.end();
}

void GameObjectAssetPool::DestroyIdle() {
    const auto& returnTexts = Runtime::State<AssetServices>().returnTexts;
    // The queue is emptied before the loop, so code that runs during the destruction can't change
    // the list being iterated.
    for (const auto& object : std::exchange(deactiveObjects, {})) {
        if (object) returnTexts(*object);
        if (object) object->DestroyImmediate();
    }
}

Ref<SceneObject> GameObjectAssetPool::Clone() {
    const ProfilerSample sample("AssetPool.Instance");
    // Postpone the `Awake` of the object's components until the object is at its position.
    const PostponeAwake untilScopeEnds;
    SceneObject& object = assetObject.Instantiate();
    object.GetTransform().SetPositionAndRotation(OutScreenPosition, {});
    return &object;
}

void GameObjectAssetPool::AddIdle(SceneObject& object) {
    object.SetLayer(mPoolLayer);
    deactiveObjects.emplace_back(&object);
    // By now the object is queued, so if deactivating it triggers another return, `IsObjectInPool`
    // already rejects that.
    if (mDeactivatesIdle) object.SetActive(false);
}

}  // namespace Quillory
