#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Marks an area where monsters appear.
class PVE2BornPointInfo final : public Component {
public:
    float Radius = 0.5f;

    FIELDS(PVE2BornPointInfo, Radius)

    /// Draws the area as debug lines for this frame.
    void DrawSelected() const;
};

}  // namespace Quillory
