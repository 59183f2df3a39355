#pragma once

#include <span>

#include "engine/base/Ref.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Collider;
class SceneObject;

/// Interface for components that are notified when a collider enters or leaves a trigger. After each physics step, the
/// enabled listeners on the objects of both colliders and of their bodies are called. At least one collider needs a
/// `Rigidbody`, which may be kinematic. Layers are ignored. There is no exit call for a collider that was destroyed,
/// disabled, or parked in an object pool (on or below an object on the layer "PoolItem").
class TriggerListener {
public:
    virtual void OnTriggerEnter(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {}

protected:
    ~TriggerListener() = default;
};

struct ContactPoint {
    Vector3 point;
    /// Points away from the other collider: up for a body that lies on the ground.
    Vector3 normal;
};

/// A contact between two solid colliders, as seen from `own`. Only valid during the callback.
struct Collision {
    Collider& own;
    Collider& other;
    /// The points where the colliders touch. Empty when the collision ends.
    std::span<const ContactPoint> contacts;
};

/// Like `TriggerListener`, but for collisions of a moving body with a solid collider. Both sides are notified.
class CollisionListener {
public:
    virtual void OnCollisionEnter(const Collision&) {}
    virtual void OnCollisionExit(const Collision&) {}

protected:
    ~CollisionListener() = default;
};

}  // namespace Quillory
