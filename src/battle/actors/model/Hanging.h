#pragma once

#include "engine/scene/Transform.h"

namespace Quillory {

// What only rides on an actor's model for a while: a spectator's camera, the ball.

/// Hangs the rider on the node, at its origin.
inline void HangOn(Transform& rider, Transform& node) {
    rider.SetParent(&node, false);
    rider.SetLocalPosition({});
}

/// Takes the rider off its node. It stays where it is in the world, at its own size.
inline void TakeOff(Transform& rider) {
    const Vector3 scale = rider.LocalScale();
    rider.SetParent(nullptr);
    rider.SetLocalScale(scale);
}

}  // namespace Quillory
