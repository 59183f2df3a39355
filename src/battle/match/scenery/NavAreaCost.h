#pragma once

#include "engine/content/FieldList.h"
#include "engine/math/Bounds.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Marks the box of its collider as an area that paths avoid.
class NavAreaCost final : public Component {
public:
    float cost = 0;

    FIELDS(NavAreaCost, cost)

    /// The area's box in the world, as if the object were not turned; all 0 without a box collider.
    Bounds GetAABB() const;
};

}  // namespace Quillory
