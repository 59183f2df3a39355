#pragma once

#include "engine/scene/Transform.h"

namespace Quillory {

// Functions for objects that are temporarily attached to an actor's model, such as a spectator's camera or the
// football.

/// Makes the object a child of the node, and moves it to the node's origin.
inline void AttachToNode(Transform& object, Transform& node) {
    object.SetParent(&node, false);
    object.SetLocalPosition({});
}

/// Detaches the object from its node. The object keeps its world position and its local scale.
inline void DetachFromNode(Transform& object) {
    const Vector3 scale = object.LocalScale();
    object.SetParent(nullptr);
    object.SetLocalScale(scale);
}

}  // namespace Quillory
