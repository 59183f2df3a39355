#pragma once

#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"

namespace Quillory {

/// Base of what `DynamicCulling` hides while no ray of a camera reaches it.
class IDynamicCullingContainer : public Component {
public:
    /// The colliders that the rays look for.
    std::vector<BoxCollider*> GetColliderList() const { return Object().GetComponents<BoxCollider>(); }

    virtual void InitForCulling() {}
    /// Shows the object with `On`, or only its shadow with `ShadowsOnly`.
    virtual void SetRenderMode(ShadowCastingMode) {}
};

}  // namespace Quillory
