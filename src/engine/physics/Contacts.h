#pragma once

#include <span>

#include "engine/base/Ref.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Collider;
class SceneObject;

/// A second base for a component that wants to know what comes into a trigger and leaves it. After each physics step
/// the enabled listeners on the objects of both colliders and of their bodies are told. One of the two colliders needs
/// a `Rigidbody`, kinematic or not; layers play no part. A collider that is destroyed, switched off or parked on or
/// below the layer "PoolItem" gives no exit.
class TriggerListener {
public:
    virtual void OnTriggerEnter(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {}

protected:
    ~TriggerListener() = default;
};

struct ContactPoint {
    Vector3 point;
    /// Away from the other collider: up for a body that lies on the ground.
    Vector3 normal;
};

/// Two solid colliders that touch, as one of them sees it. Valid during the call.
struct Collision {
    Collider& own;
    Collider& other;
    /// At least one at the beginning, none at the end.
    std::span<const ContactPoint> contacts;
};

/// The same for what a moving body hits, and for being hit by one.
class CollisionListener {
public:
    virtual void OnCollisionEnter(const Collision&) {}
    virtual void OnCollisionExit(const Collision&) {}

protected:
    ~CollisionListener() = default;
};

}  // namespace Quillory
