#pragma once

#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"

namespace Quillory {

/// Base of what `DynamicCulling` hides while no ray of a camera reaches it.
class IDynamicCullingContainer : public Component {
public:
    /// What the rays look for.
    std::vector<BoxCollider*> GetColliderList() const { return Object().GetComponents<BoxCollider>(); }

    virtual void InitForCulling() {}
    /// `On` or `ShadowsOnly`.
    virtual void SetRenderMode(ShadowCastingMode) {}
};

}  // namespace Quillory
