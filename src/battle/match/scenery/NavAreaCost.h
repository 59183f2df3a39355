#pragma once

#include "engine/content/FieldList.h"
#include "engine/math/Bounds.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Marks the box of its `BoxCollider` as an area that paths avoid.
class NavAreaCost final : public Component {
public:
    float cost = 0;

    FIELDS(NavAreaCost, cost)

    /// Returns the area's box in world space, ignoring the object's rotation. All 0 without a `BoxCollider`.
    Bounds GetAABB() const;
};

}  // namespace Quillory
