#include "engine/physics/PhysicsWorld.h"

#include "engine/physics/DynamicBody.h"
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

}  // namespace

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
    FrameLoop::OnPhysics(Bind<void(float), &PhysicsWorld::OnFixedStep>(this));
}

int PhysicsWorld::Await(ColliderBody& collider) {
    mWaiting.push_back(&collider);
    return static_cast<int>(mWaiting.size()) - 1;
}

void PhysicsWorld::CatchUp() {
    for (size_t i = 0; i < mWaiting.size(); ++i) {
        if (mWaiting[i]) mWaiting[i]->CatchUp();
    }
    mWaiting.clear();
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

void PhysicsWorld::OnFixedStep(float step) {
    if (autoSimulation) Simulate(step);
}

void PhysicsWorld::Simulate(float step) {
    if (mBodies.empty() || !(step > 0)) return;
    CatchUp();
    for (DynamicBody* body : mBodies) body->BeginStep(step, gravity);
    // Without sub-steps the library moves everything by the whole step and blends nothing.
    mWorld.stepSimulation(step, 0);
    for (DynamicBody* body : mBodies) body->EndStep(*this);
}

}  // namespace Quillory
