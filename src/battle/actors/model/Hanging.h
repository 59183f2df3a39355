#pragma once

#include "engine/scene/Transform.h"

namespace Quillory {

// A rider is an object that is attached to an actor's model only for a while: a spectator's camera, or the football.

/// Attaches the rider to the node, at its origin.
inline void AttachRider(Transform& rider, Transform& node) {
    rider.SetParent(&node, false);
    rider.SetLocalPosition({});
}

/// Detaches the rider from its node. The rider keeps its world position and its local scale.
inline void DetachRider(Transform& rider) {
    const Vector3 scale = rider.LocalScale();
    rider.SetParent(nullptr);
    rider.SetLocalScale(scale);
}

}  // namespace Quillory
