#pragma once

#include <span>

#include "engine/base/Ref.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Collider;
class SceneObject;

/// Interface for components that are notified when a collider enters or leaves a trigger. The listener can be on the
/// object of either collider, or on the object of its `Rigidbody`. It is called after the physics step, but only while
/// it is enabled. At least one collider needs a `Rigidbody`, which may be kinematic. Layers are ignored.
/// `OnTriggerExit` isn't called if one of the colliders was destroyed, disabled or returned to an object pool.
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

/// Interface for components that are notified when a moving body starts or stops touching a solid collider. The
/// listener can be on the object of either collider, or on the object of its `Rigidbody`. It is called after the
/// physics step, but only while it is enabled. `OnCollisionExit` isn't called if one of the colliders was destroyed,
/// disabled or returned to an object pool.
class CollisionListener {
public:
    virtual void OnCollisionEnter(const Collision&) {}
    virtual void OnCollisionExit(const Collision&) {}

protected:
    ~CollisionListener() = default;
};

}  // namespace Quillory
