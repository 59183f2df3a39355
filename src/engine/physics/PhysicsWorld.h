#pragma once

#include "engine/base/Runtime.h"
#include "engine/physics/ColliderBody.h"
#include "engine/physics/ColliderShape.h"
#include "engine/physics/ContactPairs.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Probe.h"

namespace Quillory {

struct PhysicsSettings {
    Vector3 gravity{0, -9.81f, 0};
    bool autoSimulation = true;
    bool autoSyncTransforms = false;

    static PhysicsSettings& Get() { return Runtime::State<PhysicsSettings>(); }
};

/// Whether a cast reports the colliders that it starts in.
enum class StartInside { Hits, Ignored };

/// Bodies that make their steps by themselves.
class BodyGroup {
public:
    virtual void Step(float step) = 0;

protected:
    ~BodyGroup() = default;
};

/// The library's world behind the colliders and bodies of the scene, and the walk through it that queries make.
class PhysicsWorld {
public:
    /// The world of the scene, which every fixed step moves.
    static PhysicsWorld& Get();
    /// That of the nearest `PhysicsScene` above the place, or the scene's.
    static PhysicsWorld& Of(const Transform& place);

    PhysicsWorld();

    // The answers are the nearest that fit, sorted by distance; their number comes back.
    int Cast(const Probe& probe, const Vector3& direction, std::span<RaycastHit> hits, float length,
             const QueryFilter& filter, StartInside startInside = StartInside::Hits);
    int Overlap(const Probe& probe, std::span<Ref<Collider>> found, const QueryFilter& filter);
    /// As `Physics::DeepestContact` tells.
    std::optional<RaycastHit> Deepest(const Probe& sphere, float band, const QueryFilter& filter);

    /// Enters the collider, or takes over its new place and layer.
    void Refresh(ColliderBody& collider);
    void Remove(ColliderBody& collider);

    void Add(DynamicBody& body);
    void Remove(DynamicBody& body);
    /// The moving body on the object of this place or above it.
    DynamicBody* CarrierOf(const Transform& place) const;
    void Add(BodyGroup& group) { mGroups.push_back(&group); }
    void Remove(BodyGroup& group) { std::erase(mGroups, &group); }
    void Simulate(float step);

    /// Visits the colliders on these layers whose bounds the probe touches on its way, the nearest bounds first. The
    /// visitor may shorten the way.
    template <class Visit>
    void Walk(const Probe& probe, const btVector3& direction, const float& reach, uint32_t layers, Visit&& visit);

private:
    struct Filter final : btOverlapFilterCallback {
        bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override;
    };
    struct Branch {
        const btDbvtNode* node;
        float distance;
    };
    struct Touched {
        Collider* collider;
        float distance;
    };

    /// Each layer by the bit that a collider's bounds carry.
    void Count(int layer, int change);
    void ListTrigger(ColliderBody& collider, bool trigger);
    void FindCollisions();
    void FindTriggers();

    btDefaultCollisionConfiguration mConfiguration;
    btCollisionDispatcher mDispatcher;
    btDbvtBroadphase mBroadphase;
    btSequentialImpulseConstraintSolver mSolver;
    Filter mFilter;
    btDiscreteDynamicsWorld mWorld;

    /// How many colliders stand on each layer, and the layers with any.
    std::array<int, 32> mOnLayer{};
    uint32_t mLayers = 0;
    std::vector<ColliderBody*> mTriggers;

    std::vector<DynamicBody*> mBodies;
    std::unordered_map<const Transform*, DynamicBody*> mCarriers;
    std::vector<BodyGroup*> mGroups;
    ContactPairs mContacts;
    // Used again by every query.
    std::vector<Branch> mSteps;
    std::vector<Touched> mTouched;
    std::vector<Probe::Contact> mPlaces;
};

template <class Visit>
void PhysicsWorld::Walk(const Probe& probe, const btVector3& direction, const float& reach, uint32_t layers,
                        Visit&& visit) {
    const BoundsTest bounds(probe, direction);
    const auto enter = [&](const btDbvtNode* node) {
        return Branch{node, bounds.Enter(node->volume.Mins(), node->volume.Maxs(), reach)};
    };
    mSteps.clear();
    for (const btDbvt& tree : mBroadphase.m_sets) {
        if (tree.m_root) mSteps.push_back(enter(tree.m_root));
    }
    while (!mSteps.empty()) {
        const Branch step = mSteps.back();
        mSteps.pop_back();
        if (step.distance > reach) continue;
        if (step.node->isinternal()) {
            Branch near = enter(step.node->childs[0]), far = enter(step.node->childs[1]);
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
