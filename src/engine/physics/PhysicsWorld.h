#pragma once

#include "engine/base/Runtime.h"
#include "engine/physics/ColliderBody.h"
#include "engine/physics/ColliderShape.h"
#include "engine/physics/Probe.h"

namespace Quillory {

/// The library's world behind the colliders and bodies of the scene, and the walk through it that queries make.
class PhysicsWorld {
public:
    static PhysicsWorld& Get() { return Runtime::State<PhysicsWorld>(); }

    PhysicsWorld();

    Vector3 gravity{0, -9.81f, 0};
    bool autoSimulation = true;
    bool triggersAnswer = true;
    bool backFacesAnswer = false;

    /// The collider catches up before the next query or step. Gives its place in the list.
    int Await(ColliderBody& collider);
    void Forget(int place) { mWaiting[place] = nullptr; }
    void CatchUp();

    /// Enters the collider, or takes over its new place and layer.
    void Refresh(ColliderBody& collider);
    void Remove(ColliderBody& collider) { mWorld.removeCollisionObject(&collider); }

    void Add(DynamicBody& body);
    void Remove(DynamicBody& body);
    /// The moving body on the object of this place or above it.
    DynamicBody* CarrierOf(const Transform& place) const;
    void Simulate(float step);

    /// Visits the colliders on these layers whose bounds the probe touches on its way, the nearest bounds first. The
    /// visitor may shorten the way.
    template <class Visit>
    void Walk(const Probe& probe, const btVector3& direction, const float& reach, uint32_t layers, Visit&& visit);

private:
    struct Filter final : btOverlapFilterCallback {
        bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override;
    };
    struct Step {
        const btDbvtNode* node;
        float distance;
    };

    void OnFixedStep(float step);

    btDefaultCollisionConfiguration mConfiguration;
    btCollisionDispatcher mDispatcher;
    btDbvtBroadphase mBroadphase;
    btSequentialImpulseConstraintSolver mSolver;
    Filter mFilter;
    btDiscreteDynamicsWorld mWorld;

    std::vector<ColliderBody*> mWaiting;
    std::vector<DynamicBody*> mBodies;
    std::unordered_map<const Transform*, DynamicBody*> mCarriers;
    std::vector<Step> mSteps;
};

template <class Visit>
void PhysicsWorld::Walk(const Probe& probe, const btVector3& direction, const float& reach, uint32_t layers,
                        Visit&& visit) {
    const BoundsTest bounds(probe, direction);
    const auto enter = [&](const btDbvtNode* node) {
        return Step{node, bounds.Enter(node->volume.Mins(), node->volume.Maxs(), reach)};
    };
    mSteps.clear();
    for (const btDbvt& tree : mBroadphase.m_sets) {
        if (tree.m_root) mSteps.push_back(enter(tree.m_root));
    }
    while (!mSteps.empty()) {
        const Step step = mSteps.back();
        mSteps.pop_back();
        if (step.distance > reach) continue;
        if (step.node->isinternal()) {
            Step near = enter(step.node->childs[0]), far = enter(step.node->childs[1]);
            if (far.distance < near.distance) std::swap(near, far);
            if (far.distance <= reach) mSteps.push_back(far);
            if (near.distance <= reach) mSteps.push_back(near);
            continue;
        }
        const auto* proxy = static_cast<const btBroadphaseProxy*>(step.node->data);
        if (!(static_cast<uint32_t>(proxy->m_collisionFilterGroup) & layers)) continue;
        visit(*static_cast<ColliderBody*>(static_cast<btCollisionObject*>(proxy->m_clientObject)));
    }
}

}  // namespace Quillory
