#pragma once

#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"

namespace Quillory {

/// Base class of objects that `DynamicCulling` hides unless a camera ray has hit them recently.
class IDynamicCullingContainer : public Component {
public:
    /// Returns the colliders that rays can hit.
    std::vector<BoxCollider*> GetColliderList() const { return Object().GetComponents<BoxCollider>(); }

    virtual void InitForCulling() {}
    /// Shows the object (`On`), or only its shadow (`ShadowsOnly`).
    virtual void SetRenderMode(ShadowCastingMode) {}
};

}  // namespace Quillory
