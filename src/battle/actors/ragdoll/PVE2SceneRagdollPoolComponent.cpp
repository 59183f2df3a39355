/*
 * Lends out two sets of reusable scene objects and takes them back. Ragdolls are kept per model
 * path and move between `ready` and `inUse`, so the pool can reclaim even those that were never
 * returned. Rigidbodies are tracked only while idle, and a new one is made when none is left. Both
 * sets are parented to roots marked `DontDestroyOnLoad`, so `InternalDestroy` has to destroy these
 * roots itself.
 */
#include "battle/actors/ragdoll/PVE2SceneRagdollPoolComponent.h"

#include "assets/pools/AssetPoolManager.h"
#include "battle/GameLayers.h"
#include "battle/actors/model/ActorModels.h"
#include "engine/base/Debug.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

void PVE2SceneRagdollPoolComponent::InitPool(const std::string& path, int32_t count) {
    if (!sceneRagdollRootGO) {
        sceneRagdollRootGO = &SceneObject::Create("SceneRagdollRoot");
        sceneRagdollRootGO->DontDestroyOnLoad();
    }
    Ragdolls& ragdolls = mRagdolls[path];
    // The object is named after the last part of the path: "a/b/Orc" gives "Orc". Without a slash,
    // `npos + 1` wraps to 0, which keeps the whole path.
    const std::string name = path.substr(path.rfind('/') + 1);
    for (; count > 0; --count) {
        SceneObject* model = LoadActorModel(path, &sceneRagdollRootGO->GetTransform(), name);
        if (!model) return;
        model->SetActive(false);
        ragdolls.ready.emplace_back(model);
    }
}

SceneObject* PVE2SceneRagdollPoolComponent::GetRagdoll(const std::string& path) {
    const auto found = mRagdolls.find(path);
    if (found == mRagdolls.end() || found->second.ready.empty()) return nullptr;
    auto& [ready, inUse] = found->second;
    inUse.push_back(ready.back());
    ready.pop_back();
    return inUse.back().Get();
}

void PVE2SceneRagdollPoolComponent::ReleaseRagdoll(const std::string& path, SceneObject* model) {
    if (path.empty() || !model) return Debug::LogWarning("SceneRagdollPoolComponent ReleaseRagdoll model is invalid");
    const auto found = mRagdolls.find(path);
    if (found == mRagdolls.end())
        return Debug::LogWarning("SceneRagdollPool Component ReleaseRagdoll model is not exist {0}", path);
    // `std::erase` returns 0 for a ragdoll that was already returned, so it can't enter `ready`
    // twice and be lent to two monsters.
    if (std::erase(found->second.inUse, model) > 0) found->second.ready.emplace_back(model);
}

void PVE2SceneRagdollPoolComponent::ForceClearPool() {
    // A `RagdollComponent` that borrowed at count 0 now compares it with 1, and its `Model`
    // returns null.
    ++mClearCount;
    for (auto& [path, ragdolls] : mRagdolls) {
        for (; !ragdolls.inUse.empty(); ragdolls.inUse.pop_back()) {
            // References to destroyed objects are dropped and don't go back to `ready`.
            if (!ragdolls.inUse.back()) continue;
            ragdolls.inUse.back()->SetActive(false);
            ragdolls.ready.push_back(ragdolls.inUse.back());
        }
    }
}

void PVE2SceneRagdollPoolComponent::TearDownRagdolls() {
    for (const auto& [path, ragdolls] : mRagdolls) {
        for (const Ref<SceneObject>& model : ragdolls.ready) DeallocatedGameObject(path, model.Get());
        if (auto* pools = AssetPoolManager::Instance(); pools && !ragdolls.ready.empty()) pools->ReleaseMemory(path);
    }
    if (!sceneRagdollRootGO) return;
    if (const size_t remaining = sceneRagdollRootGO->GetTransform().ChildCount(); remaining > 0)
        Debug::LogWarning("sceneRagdollRootGO.transform.childCount > 0, {0}", remaining);
    sceneRagdollRootGO->Destroy();
}

SceneObject& PVE2SceneRagdollPoolComponent::MakeBody() {
    if (!scenePhyxSimGORoot) {
        scenePhyxSimGORoot = &SceneObject::Create("ScenePhyxSimRoot");
        scenePhyxSimGORoot->DontDestroyOnLoad();
    }
    SceneObject& body = SceneObject::Create("DefaultSimGO", &scenePhyxSimGORoot->GetTransform());
    body.SetActive(false);
    body.SetLayer(BattleLayers()._sceneCheck_ColliderLayer);
    body.AddComponent<Rigidbody>();
    return body;
}

// Counts only idle bodies: with 3 idle and a `count` of 5, it makes 2, however many are in use.
void PVE2SceneRagdollPoolComponent::InitPhysxSimPool(int32_t count) {
    while (std::ssize(scenePhyxSimGOPool) < count) scenePhyxSimGOPool.push_back(&MakeBody());
}

SceneObject& PVE2SceneRagdollPoolComponent::GetPhysxSimGO() {
    while (!scenePhyxSimGOPool.empty()) {
        SceneObject* body = scenePhyxSimGOPool.back().Get();
        scenePhyxSimGOPool.pop_back();
        if (body) return *body;
    }
    return MakeBody();
}

// Release a body only once per use: the pool doesn't look for duplicates, so a second call would
// let two users get the same body.
void PVE2SceneRagdollPoolComponent::ReleasePhysxSimGO(SceneObject& body) {
    body.SetActive(false);
    scenePhyxSimGOPool.push_back(&body);
}

void PVE2SceneRagdollPoolComponent::InternalDestroy() {
    TearDownRagdolls();
    if (scenePhyxSimGORoot) scenePhyxSimGORoot->Destroy();
}

REGISTER_ENTITY_COMPONENT(PVE2SceneRagdollPoolComponent)

}  // namespace Quillory
