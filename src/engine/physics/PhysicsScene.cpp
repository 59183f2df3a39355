/*
 * Gives an object's subtree its own `PhysicsWorld` from `Awake` to `OnDestroy`, and marks the
 * colliders below as changed at both ends.
 */
#include "engine/physics/PhysicsScene.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

struct PhysicsScenes {
    int count = 0;
};

}  // namespace

// Both are defined here because `unique_ptr` needs the complete `PhysicsWorld` to delete it.
PhysicsScene::PhysicsScene() = default;
PhysicsScene::~PhysicsScene() = default;

const PhysicsScene* PhysicsScene::FindInParents(const Transform& transform) {
    // Saves the search through the parents while no scene exists.
    if (Runtime::State<PhysicsScenes>().count == 0) return nullptr;
    const auto* scene = transform.Object().GetComponentInParent<PhysicsScene>();
    // `OnDestroy` leaves the world null; `PhysicsWorld::Of` then falls back to the main world.
    return scene && scene->mWorld ? scene : nullptr;
}

void PhysicsScene::Awake() {
    ++Runtime::State<PhysicsScenes>().count;
    mWorld = std::make_unique<PhysicsWorld>();
    ColliderBody::MarkChangedBelow(Object());
}

void PhysicsScene::OnDestroy() {
    --Runtime::State<PhysicsScenes>().count;
    mWorld.reset();
    ColliderBody::MarkChangedBelow(Object());
}

int PhysicsScene::RaycastNonAlloc(const Vector3& origin, const Vector3& direction, std::span<RaycastHit> hits,
                                  float length, const QueryFilter& filter) const {
    // Requires `mWorld`, so call this only between `Awake` and `OnDestroy`.
    return mWorld->Cast({ToBullet(origin)}, direction, hits, length, filter);
}

REGISTER_COMPONENT(PhysicsScene)

}  // namespace Quillory
