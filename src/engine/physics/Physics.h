#pragma once

#include <optional>
#include <span>

#include "engine/base/Ref.h"
#include "engine/jobs/Job.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

class Collider;
class SceneObject;

struct RaycastHit {
    /// If the cast started inside the collider, both the point and the distance are zero.
    Vector3 point;
    Vector3 normal;
    float distance = 0;
    Ref<Collider> collider;

    /// Returns the object that the collider is on. Null if it was destroyed.
    SceneObject* Object() const;
};

/// Limits what a query can find. In `layers`, bit n stands for layer n.
struct QueryFilter {
    uint32_t layers = ~0u;
    /// Object to ignore, with all its descendants.
    const SceneObject* ignore = nullptr;
};

/// One cast of a batch: a ray if the radius is 0, otherwise a sphere.
struct CastCommand {
    Vector3 origin;
    Vector3 direction;
    float length = 0;
    float radius = 0;
    uint32_t layers = ~0u;
};

/// Finds colliders in the scene. The results include all changes made before the call. Directions needn't be
/// normalized; if the direction or the length is zero, nothing is hit. Results are sorted by distance; if the buffer is
/// too small, it receives the nearest ones. Rays ignore colliders that they start inside; other casts report them at
/// distance 0. Mesh triangles are only hit from the front. Only call these functions on the main thread.
class Physics {
public:
    static bool Raycast(const Vector3& origin, const Vector3& direction, float length, const QueryFilter& filter,
                        RaycastHit* hit = nullptr);
    /// Returns whether there is a collider between the two points.
    static bool Linecast(const Vector3& from, const Vector3& to, const QueryFilter& filter, RaycastHit* hit = nullptr);
    static int RaycastNonAlloc(const Vector3& origin, const Vector3& direction, std::span<RaycastHit> hits,
                               float length, const QueryFilter& filter);
    static int SphereCastNonAlloc(const Vector3& origin, float radius, const Vector3& direction,
                                  std::span<RaycastHit> hits, float length, const QueryFilter& filter);
    /// `from` and `to` are the centres of the capsule's two hemispheres.
    static int CapsuleCastNonAlloc(const Vector3& from, const Vector3& to, float radius, const Vector3& direction,
                                   std::span<RaycastHit> hits, float length, const QueryFilter& filter);
    static int OverlapSphereNonAlloc(const Vector3& centre, float radius, std::span<Ref<Collider>> found,
                                     const QueryFilter& filter);
    static int OverlapCapsuleNonAlloc(const Vector3& from, const Vector3& to, float radius,
                                      std::span<Ref<Collider>> found, const QueryFilter& filter);
    static bool CheckCapsule(const Vector3& from, const Vector3& to, float radius, const QueryFilter& filter);
    /// Returns the point where a solid collider penetrates a sphere most deeply; null if there is none. The result's
    /// distance is the negative depth. Ignores colliders that belong to a simulated `Rigidbody`, and points more than
    /// `band` metres above or below the sphere's centre.
    static std::optional<RaycastHit> DeepestContact(const Vector3& centre, float radius, float band,
                                                    const QueryFilter& filter);

    /// Stores the nearest hit of each command in `results`. If a command hits nothing, the collider is null. Ignores
    /// colliders that a cast starts inside. The results are available immediately, but the returned job is only
    /// reported as completed in the next frame.
    static JobHandle CastBatch(std::span<const CastCommand> commands, std::span<RaycastHit> results);

    static void SetGravity(const Vector3& gravity);
    static Vector3 Gravity();
    /// Sets whether the simulation runs in each fixed step.
    static void SetAutoSimulation(bool on);
    static bool AutoSimulation();
    /// Has no effect: queries always use the current transforms.
    static void SetAutoSyncTransforms(bool on);
};

}  // namespace Quillory
