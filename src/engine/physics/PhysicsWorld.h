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

/// Whether a cast reports colliders that it starts inside.
enum class StartInside { Hits, Ignored };

/// Interface for bodies that aren't simulated by Bullet's world, such as those of a ragdoll. The physics world calls
/// `Step` in each physics step.
class BodyGroup {
public:
    virtual void Step(float step) = 0;

protected:
    ~BodyGroup() = default;
};

/// Bullet's world for the colliders and bodies of a scene. Also runs the queries on them.
class PhysicsWorld {
public:
    /// Returns the main world, which is simulated in every fixed step.
    static PhysicsWorld& Get();
    /// Returns the world of the nearest `PhysicsScene` on the object of `transform` or its ancestors; the main world if
    /// there is none.
    static PhysicsWorld& Of(const Transform& transform);

    PhysicsWorld();

    // `Cast` and `Overlap` return the number of results. The results are sorted by distance; if the buffer is too
    // small, it receives the nearest ones.
    int Cast(const Probe& probe, const Vector3& direction, std::span<RaycastHit> hits, float length,
             const QueryFilter& filter, StartInside startInside = StartInside::Hits);
    int Overlap(const Probe& probe, std::span<Ref<Collider>> found, const QueryFilter& filter);
    /// Implements `Physics::DeepestContact`.
    std::optional<RaycastHit> Deepest(const Probe& sphere, float band, const QueryFilter& filter);

    /// Adds the collider to the world, or updates its position and layer.
    void Refresh(ColliderBody& collider);
    void Remove(ColliderBody& collider);

    void Add(DynamicBody& body);
    void Remove(DynamicBody& body);
    /// Returns the moving body on this object or its ancestors; null if there is none.
    DynamicBody* CarrierOf(const Transform& transform) const;
    void Add(BodyGroup& group) { mGroups.push_back(&group); }
    void Remove(BodyGroup& group) { std::erase(mGroups, &group); }
    /// Moves all bodies by one physics step. Then notifies the listeners of colliders that have started or stopped
    /// touching.
    void Simulate(float step);

    /// Visits the colliders on these layers whose bounds the probe touches along its path, nearest first. To end the
    /// search earlier, the visitor may reduce the variable that `reach` refers to.
    template <class Visit>
    void VisitColliders(const Probe& probe, const btVector3& direction, const float& reach, uint32_t layers,
                        Visit&& visit);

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

    /// Adds `change` to the number of colliders on a layer. `layer` is a mask with a single bit.
    void CountOnLayer(int layer, int change);
    void UpdateTriggerList(ColliderBody& collider, bool trigger);
    /// Prepares a query: applies pending changes to colliders. Returns false if the query can't find anything, because
    /// the probe is too far away, or because there are no colliders on these layers.
    bool BeginQuery(const Probe& probe, uint32_t layers) const;
    /// After Bullet's step, copies its contacts to `mContacts`.
    void FindCollisions();
    /// Adds all pairs of a trigger and another collider that overlap to `mContacts`.
    void FindTriggers();

    btDefaultCollisionConfiguration mConfiguration;
    btCollisionDispatcher mDispatcher;
    btDbvtBroadphase mBroadphase;
    btSequentialImpulseConstraintSolver mSolver;
    Filter mFilter;
    btDiscreteDynamicsWorld mWorld;

    /// Number of colliders on each layer.
    std::array<int, 32> mCountByLayer{};
    /// Mask of the layers that have at least one collider.
    uint32_t mLayers = 0;
    std::vector<ColliderBody*> mTriggers;

    std::vector<DynamicBody*> mBodies;
    std::unordered_map<const Transform*, DynamicBody*> mCarriers;
    std::vector<BodyGroup*> mGroups;
    ContactPairs mContacts;
    // Buffers that all queries reuse.
    std::vector<Branch> mBranches;
    std::vector<Touched> mTouched;
    std::vector<Probe::Contact> mContactPoints;
};

template <class Visit>
void PhysicsWorld::VisitColliders(const Probe& probe, const btVector3& direction, const float& reach, uint32_t layers,
                                  Visit&& visit) {
    const BoundsTest bounds(probe, direction);
    const auto enter = [&](const btDbvtNode* node) {
        return Branch{node, bounds.Enter(node->volume.Mins(), node->volume.Maxs(), reach)};
    };
    mBranches.clear();
    for (const btDbvt& tree : mBroadphase.m_sets) {
        if (tree.m_root) mBranches.push_back(enter(tree.m_root));
    }
    while (!mBranches.empty()) {
        const Branch branch = mBranches.back();
        mBranches.pop_back();
        // Since this branch was added, `visit` may have reduced `reach`.
        if (branch.distance > reach) continue;
        if (branch.node->isinternal()) {
            // Visit the nearer child first, by adding it last.
            Branch near = enter(branch.node->childs[0]), far = enter(branch.node->childs[1]);
            if (far.distance < near.distance) std::swap(near, far);
            if (far.distance <= reach) mBranches.push_back(far);
            if (near.distance <= reach) mBranches.push_back(near);
            continue;
        }
        const auto* proxy = static_cast<const btBroadphaseProxy*>(branch.node->data);
        if (!(static_cast<uint32_t>(proxy->m_collisionFilterGroup) & layers)) continue;
        visit(*static_cast<ColliderBody*>(static_cast<btCollisionObject*>(proxy->m_clientObject)));
    }
}

}  // namespace Quillory
