#include "engine/physics/PhysicsWorld.h"

#include "engine/physics/DynamicBody.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

namespace {

/// The library's own figures are for thousands of contacts.
btDefaultCollisionConstructionInfo Pools() {
    btDefaultCollisionConstructionInfo pools;
    pools.m_defaultMaxPersistentManifoldPoolSize = 256;
    pools.m_defaultMaxCollisionAlgorithmPoolSize = 256;
    return pools;
}

/// Makes the steps of the scene's world.
struct MainWorld {
    MainWorld() { FrameLoop::OnPhysics(Bind<void(float), &MainWorld::OnFixedStep>(this)); }
    void OnFixedStep(float step) {
        if (PhysicsSettings::Get().autoSimulation) world.Simulate(step);
    }

    PhysicsWorld world;
};

}  // namespace

PhysicsWorld& PhysicsWorld::Get() {
    return Runtime::State<MainWorld>().world;
}

PhysicsWorld& PhysicsWorld::Of(const Transform& place) {
    const PhysicsScene* scene = PhysicsScene::Above(place);
    return scene ? *scene->mWorld : Get();
}

/// One of the two has to be a moving body: those stand on no layer here, so that no query finds them.
bool PhysicsWorld::Filter::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const {
    return a->m_collisionFilterGroup == 0 || b->m_collisionFilterGroup == 0;
}

PhysicsWorld::PhysicsWorld()
    : mConfiguration(Pools()),
      mDispatcher(&mConfiguration),
      mWorld(&mDispatcher, &mBroadphase, &mSolver, &mConfiguration) {
    // Pairs are looked for in a step, not at every move.
    mBroadphase.m_deferedcollide = true;
    mBroadphase.getOverlappingPairCache()->setOverlapFilterCallback(&mFilter);
    mWorld.setForceUpdateAllAabbs(false);
    mWorld.setGravity({0, 0, 0});
}

void PhysicsWorld::Refresh(ColliderBody& collider) {
    const int layer = static_cast<int>(1u << collider.Layer());
    if (!collider.getBroadphaseHandle()) return mWorld.addCollisionObject(&collider, layer, 0);
    collider.getBroadphaseHandle()->m_collisionFilterGroup = layer;
    mWorld.updateSingleAabb(&collider);
}

void PhysicsWorld::Add(DynamicBody& body) {
    mWorld.addRigidBody(&body, 0, 0);
    mBodies.push_back(&body);
    mCarriers[&body.Place()] = &body;
}

void PhysicsWorld::Remove(DynamicBody& body) {
    mWorld.removeRigidBody(&body);
    std::erase(mBodies, &body);
    mCarriers.erase(&body.Place());
}

DynamicBody* PhysicsWorld::CarrierOf(const Transform& place) const {
    if (mCarriers.empty()) return nullptr;
    for (const Transform* above = &place; above; above = above->Parent()) {
        if (const auto found = mCarriers.find(above); found != mCarriers.end()) return found->second;
    }
    return nullptr;
}

void PhysicsWorld::Simulate(float step) {
    if (mBodies.empty() || !(step > 0)) return;
    ColliderBody::CatchUpAll();
    for (DynamicBody* body : mBodies) body->BeginStep(step, PhysicsSettings::Get().gravity);
    // Without sub-steps the library moves everything by the whole step and blends nothing.
    mWorld.stepSimulation(step, 0);
    for (DynamicBody* body : mBodies) body->EndStep();
}

}  // namespace Quillory
