#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Marks an area in which monsters appear.
class PVE2BornPointInfo final : public Component {
public:
    float Radius = 0.5f;

    FIELDS(PVE2BornPointInfo, Radius)

    /// Draws the area among the debug lines of this frame, for developers.
    void DrawSelected() const;
};

}  // namespace Quillory
