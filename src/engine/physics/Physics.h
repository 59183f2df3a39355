#pragma once

#include <span>

#include "engine/math/Quaternion.h"

namespace Quillory {

class Collider;
class SceneObject;

struct RaycastHit {
    /// Zero, like `distance`, when the cast started inside the collider.
    Vector3 point;
    Vector3 normal;
    float distance = 0;
    Collider* collider = nullptr;

    /// The object that carries the collider.
    SceneObject* Object() const;
};

/// What a query sees: bit n of `layers` stands for layer n.
struct QueryFilter {
    uint32_t layers = ~0u;
    /// Colliders of this object and of those below it never answer.
    const SceneObject* ignore = nullptr;
    bool triggers = true;
};

/// Questions to the physics scene. They see every move made before them. Directions need no length of 1; without a
/// direction or a length nothing is hit. Of more hits than the buffer holds, the nearest stay, sorted by distance.
/// Main thread only.
class Physics {
public:
    static bool Raycast(const Vector3& origin, const Vector3& direction, float length, QueryFilter filter,
                        RaycastHit* hit = nullptr);
    static int RaycastNonAlloc(const Vector3& origin, const Vector3& direction, std::span<RaycastHit> hits,
                               float length, QueryFilter filter);
    static int SphereCastNonAlloc(const Vector3& origin, float radius, const Vector3& direction,
                                  std::span<RaycastHit> hits, float length, QueryFilter filter);
    /// `from` and `to` are the centres of the two end spheres.
    static int CapsuleCastNonAlloc(const Vector3& from, const Vector3& to, float radius, const Vector3& direction,
                                   std::span<RaycastHit> hits, float length, QueryFilter filter);
    static int OverlapSphereNonAlloc(const Vector3& centre, float radius, std::span<Collider*> found,
                                     QueryFilter filter);
    static int OverlapCapsuleNonAlloc(const Vector3& from, const Vector3& to, float radius,
                                      std::span<Collider*> found, QueryFilter filter);
    static bool CheckCapsule(const Vector3& from, const Vector3& to, float radius, QueryFilter filter);

    static void SetGravity(const Vector3& gravity);
    static Vector3 Gravity();
    /// Whether each fixed step moves the bodies.
    static void SetAutoSimulation(bool on);
    static bool AutoSimulation();
    static void Simulate(float step);
};

}  // namespace Quillory
