/*
 * Pools inactive physics bodies under one root object so that they can be reused.
 * `InitPhysxSimPool` fills the list in advance, `GetPhysxSimGO` takes a body out or makes a new
 * one, and `ReleasePhysxSimGO` puts it back.
 */
#include "battle/pve/PVE2SceneRagdollPoolComponent.h"

#include "battle/GameLayers.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

SceneObject& PVE2SceneRagdollPoolComponent::MakeBody() {
    if (!scenePhyxSimGORoot) {
        scenePhyxSimGORoot = &SceneObject::Create("ScenePhyxSimRoot");
        scenePhyxSimGORoot->DontDestroyOnLoad();
    }
    SceneObject& body = SceneObject::Create("DefaultSimGO", &scenePhyxSimGORoot->GetTransform());
    body.SetActive(false);
    body.SetLayer(GameCoreUtil::Layer()._sceneCheck_ColliderLayer);
    body.AddComponent<Rigidbody>();
    return body;
}

void PVE2SceneRagdollPoolComponent::InitPhysxSimPool(int32_t count) {
    while (std::ssize(scenePhyxSimGOPool) < count) scenePhyxSimGOPool.push_back(&MakeBody());
}

SceneObject& PVE2SceneRagdollPoolComponent::GetPhysxSimGO() {
    while (!scenePhyxSimGOPool.empty()) {
        SceneObject* body = scenePhyxSimGOPool.back().Get();
        scenePhyxSimGOPool.pop_back();
        // An entry is null if its body was destroyed while it waited; such entries are dropped.
        if (body) return *body;
    }
    return MakeBody();
}

void PVE2SceneRagdollPoolComponent::ReleasePhysxSimGO(SceneObject& body) {
    body.SetActive(false);
    scenePhyxSimGOPool.push_back(&body);
}

void PVE2SceneRagdollPoolComponent::InternalDestroy() {
    // The root was marked to survive scene changes, so the pool has to destroy it itself.
    if (scenePhyxSimGORoot) scenePhyxSimGORoot->Destroy();
}

REGISTER_ENTITY_COMPONENT(PVE2SceneRagdollPoolComponent)

}  // namespace Quillory
