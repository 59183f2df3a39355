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
    /// Zero, like `distance`, when the cast started inside the collider.
    Vector3 point;
    Vector3 normal;
    float distance = 0;
    Ref<Collider> collider;

    /// The object that carries the collider; none once it is gone.
    SceneObject* Object() const;
};

/// What a query sees: bit n of `layers` stands for layer n.
struct QueryFilter {
    uint32_t layers = ~0u;
    /// Colliders of this object and of those below it never answer.
    const SceneObject* ignore = nullptr;
};

/// One cast of a batch: a ray when it has no radius.
struct CastCommand {
    Vector3 origin;
    Vector3 direction;
    float length = 0;
    float radius = 0;
    uint32_t layers = ~0u;
};

/// Questions to the physics scene. They see every move made before them. Directions need no length of 1; without a
/// direction or a length nothing is hit. Of more answers than the buffer holds, the nearest stay, sorted by distance.
/// Rays do not see what they start in, casts report it at distance 0. Triangles answer from their outside alone.
/// Main thread only.
class Physics {
public:
    static bool Raycast(const Vector3& origin, const Vector3& direction, float length, const QueryFilter& filter,
                        RaycastHit* hit = nullptr);
    /// Whether something lies between the two points.
    static bool Linecast(const Vector3& from, const Vector3& to, const QueryFilter& filter, RaycastHit* hit = nullptr);
    static int RaycastNonAlloc(const Vector3& origin, const Vector3& direction, std::span<RaycastHit> hits,
                               float length, const QueryFilter& filter);
    static int SphereCastNonAlloc(const Vector3& origin, float radius, const Vector3& direction,
                                  std::span<RaycastHit> hits, float length, const QueryFilter& filter);
    /// `from` and `to` are the centres of the two end spheres.
    static int CapsuleCastNonAlloc(const Vector3& from, const Vector3& to, float radius, const Vector3& direction,
                                   std::span<RaycastHit> hits, float length, const QueryFilter& filter);
    static int OverlapSphereNonAlloc(const Vector3& centre, float radius, std::span<Ref<Collider>> found,
                                     const QueryFilter& filter);
    static int OverlapCapsuleNonAlloc(const Vector3& from, const Vector3& to, float radius,
                                      std::span<Ref<Collider>> found, const QueryFilter& filter);
    static bool CheckCapsule(const Vector3& from, const Vector3& to, float radius, const QueryFilter& filter);
    /// The place where something that stops moving bodies reaches deepest into a sphere, of those at most `band` metres
    /// above or below its centre. The distance is that from the sphere, below 0. None without such a place.
    static std::optional<RaycastHit> DeepestContact(const Vector3& centre, float radius, float band,
                                                    const QueryFilter& filter);

    /// The nearest hit of each command; one without a collider hit nothing. Colliders in which a cast starts do not
    /// answer it. The results are there at once, and the job reports its end with the next frame.
    static JobHandle CastBatch(std::span<const CastCommand> commands, std::span<RaycastHit> results);

    static void SetGravity(const Vector3& gravity);
    static Vector3 Gravity();
    /// Whether each fixed step moves the bodies.
    static void SetAutoSimulation(bool on);
    static bool AutoSimulation();
    /// Only kept: queries see every move in either case.
    static void SetAutoSyncTransforms(bool on);
};

}  // namespace Quillory
