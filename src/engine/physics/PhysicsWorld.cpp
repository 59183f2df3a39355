#include "engine/physics/PhysicsWorld.h"

#include <bit>

#include "engine/physics/ContactAdjuster.h"
#include "engine/physics/DynamicBody.h"
#include "engine/physics/Overlaps.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

namespace {

/// Smaller memory pools, because Bullet's defaults are meant for thousands of contacts.
btDefaultCollisionConstructionInfo SmallerPools() {
    btDefaultCollisionConstructionInfo pools;
    pools.m_defaultMaxPersistentManifoldPoolSize = 256;
    pools.m_defaultMaxCollisionAlgorithmPoolSize = 256;
    return pools;
}

/// Maximum distance, in metres, at which colliders count as touching.
constexpr float kContactDistance = 0.01f;

/// Returns whether listeners are notified when these two colliders touch. One of them must be a trigger. They must not
/// belong to the same `Rigidbody`, or both to none.
bool CanTrigger(const ColliderBody& a, const ColliderBody& b) {
    return (a.Owner().IsTrigger() || b.Owner().IsTrigger()) && a.Attached() != b.Attached();
}

/// Simulates the main world in every fixed step.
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

PhysicsWorld& PhysicsWorld::Of(const Transform& transform) {
    const PhysicsScene* scene = PhysicsScene::FindInParents(transform);
    return scene ? *scene->mWorld : Get();
}

/// Only accepts pairs with at least one moving body. Moving bodies have the collision group 0, so that queries don't
/// find them.
bool PhysicsWorld::Filter::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const {
    return a->m_collisionFilterGroup == 0 || b->m_collisionFilterGroup == 0;
}

PhysicsWorld::PhysicsWorld()
    : mConfiguration(SmallerPools()),
      mDispatcher(&mConfiguration),
      mWorld(&mDispatcher, &mBroadphase, &mSolver, &mConfiguration) {
    // Search for overlapping pairs once per step, not whenever a collider moves.
    mBroadphase.m_deferedcollide = true;
    mBroadphase.getOverlappingPairCache()->setOverlapFilterCallback(&mFilter);
    mWorld.setForceUpdateAllAabbs(false);
    // `MovingBody` applies gravity itself.
    mWorld.setGravity({0, 0, 0});
    // Below this speed, in metres per second, bodies don't bounce any more. Otherwise, they would never come to rest.
    mWorld.getSolverInfo().m_restitutionVelocityThreshold = 2;
    gContactAddedCallback = AdjustContact;
}

void PhysicsWorld::Refresh(ColliderBody& collider) {
    const int layer = static_cast<int>(1u << collider.Layer());
    btBroadphaseProxy* bounds = collider.getBroadphaseHandle();
    // `isInTriggerList` may still be true if the collider's previous world was destroyed.
    if (!bounds) collider.isInTriggerList = false;
    UpdateTriggerList(collider, collider.Owner().IsTrigger());
    CountOnLayer(layer, 1);
    if (!bounds) return mWorld.addCollisionObject(&collider, layer, 0);
    CountOnLayer(std::exchange(bounds->m_collisionFilterGroup, layer), -1);
    mWorld.updateSingleAabb(&collider);
}

void PhysicsWorld::Remove(ColliderBody& collider) {
    UpdateTriggerList(collider, false);
    CountOnLayer(collider.getBroadphaseHandle()->m_collisionFilterGroup, -1);
    mWorld.removeCollisionObject(&collider);
}

void PhysicsWorld::CountOnLayer(int layer, int change) {
    const auto bit = static_cast<uint32_t>(layer);
    int& count = mCountByLayer[std::countr_zero(bit)];
    count += change;
    mLayers = count ? mLayers | bit : mLayers & ~bit;
}

void PhysicsWorld::UpdateTriggerList(ColliderBody& collider, bool trigger) {
    if (std::exchange(collider.isInTriggerList, trigger) == trigger) return;
    if (trigger) {
        mTriggers.push_back(&collider);
    } else {
        std::erase(mTriggers, &collider);
    }
}

void PhysicsWorld::Add(DynamicBody& body) {
    mWorld.addRigidBody(&body, 0, 0);
    mBodies.push_back(&body);
    mCarriers[&body.GetTransform()] = &body;
}

void PhysicsWorld::Remove(DynamicBody& body) {
    mWorld.removeRigidBody(&body);
    std::erase(mBodies, &body);
    if (const auto found = mCarriers.find(&body.GetTransform()); found != mCarriers.end() && found->second == &body)
        mCarriers.erase(found);
}

DynamicBody* PhysicsWorld::CarrierOf(const Transform& transform) const {
    if (mCarriers.empty()) return nullptr;
    for (const Transform* above = &transform; above; above = above->Parent()) {
        if (const auto found = mCarriers.find(above); found != mCarriers.end()) return found->second;
    }
    return nullptr;
}

void PhysicsWorld::Simulate(float step) {
    if (!(step > 0)) return;
    ColliderBody::ApplyAllChanges();
    if (!mBodies.empty()) {
        for (DynamicBody* body : mBodies) body->BeginStep(step, ToBullet(PhysicsSettings::Get().gravity));
        // With 0 sub-steps, Bullet simulates the whole step at once, and doesn't interpolate the positions.
        mWorld.stepSimulation(step, /*maxSubSteps=*/0);
        FindCollisions();
        for (DynamicBody* body : mBodies) body->EndStep();
    }
    for (BodyGroup* group : mGroups) group->Step(step);
    // The colliders have moved with their bodies.
    ColliderBody::ApplyAllChanges();
    FindTriggers();
    mContacts.Deliver();
}

void PhysicsWorld::FindCollisions() {
    for (int i = 0; i < mDispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *mDispatcher.getManifoldByIndexInternal(i);
        for (int k = 0; k < manifold.getNumContacts(); ++k) {
            const btManifoldPoint& point = manifold.getContactPoint(k);
            // Bullet also keeps contacts that are about to happen. They only count if it had to stop the bodies there.
            const bool isApart = point.getDistance() > kContactDistance;
            const bool hasNoImpulse = point.getAppliedImpulse() <= 0;
            if (isApart && hasNoImpulse) continue;
            const ColliderBody* a = DynamicBody::PartOf(*manifold.getBody0(), point.m_index0);
            const ColliderBody* b = DynamicBody::PartOf(*manifold.getBody1(), point.m_index1);
            if (!a || !b) continue;
            mContacts.AddCollision(*a, *b,
                                   {FromBullet(point.getPositionWorldOnB()), FromBullet(point.m_normalWorldOnB)});
        }
    }
}

// Looks for overlaps around each trigger, or around each collider with a body, whichever are fewer.
void PhysicsWorld::FindTriggers() {
    const std::vector<ColliderBody*>& movers = ColliderBody::AllAttached();
    const bool fromTriggers = mTriggers.size() < movers.size();
    for (const ColliderBody* one : fromTriggers ? mTriggers : movers) {
        if (one->World() != this || one->IsPooled()) continue;
        const btBroadphaseProxy& bounds = *one->getBroadphaseHandle();
        const Probe around{(bounds.m_aabbMax + bounds.m_aabbMin) / 2, (bounds.m_aabbMax - bounds.m_aabbMin) / 2};
        VisitColliders(around, /*direction=*/{0, 0, 0}, /*reach=*/0, /*layers=*/~0u, [&](const ColliderBody& other) {
            if (!CanTrigger(*one, other)) return;

            // If the outer loop also visits `other`, it finds the same pair twice. Skip one of the two.
            const bool isOlder = one->Serial() < other.Serial();
            const bool isOtherVisited = fromTriggers ? other.Owner().IsTrigger() : other.Attached() != nullptr;
            if (isOtherVisited && !isOlder) return;

            // Because of rounding, `Overlaps` may depend on the order. So always use the same one, whichever of the
            // lists was used: first the older collider with a body.
            const bool isFirst = one->Attached() && (isOlder || !other.Attached());
            const ColliderBody &first = isFirst ? *one : other, &second = isFirst ? other : *one;
            if (Overlaps(first, second)) mContacts.AddTrigger(first, second);
        });
    }
}

}  // namespace Quillory
