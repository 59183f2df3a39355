#pragma once

#include "engine/scene/SceneObject.h"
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

/// Hides an actor's own model (`ModelNode`), or shows it again. Its child `ballNode` stays active, because a football
/// that is attached to this node must still be able to enter the goal. `ballNode` may be null.
inline void ShowModelNode(Transform& modelNode, Transform* ballNode, bool shown) {
    // Keep the local pose. It couldn't be calculated from the world pose if an action has shrunk the actor to 0, or if
    // a script has moved `modelNode` to the result screen in the meantime.
    if (ballNode) ballNode->SetParent(shown ? &modelNode : modelNode.Parent(), /*keepWorld=*/false);
    modelNode.Object().SetActive(shown);
}

}  // namespace Quillory
