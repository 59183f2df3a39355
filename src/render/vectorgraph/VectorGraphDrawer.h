#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

enum class DrawerType { HUD = 1, Scene };
enum class VectorGraphyType { Line = 1, Ring, Arc, SolidRing, Triangle, SolidTriangle, ScneLine, PolyLine };

/// One figure of a `VectorGraphOperation`.
class VectorGraphDrawer final : public Component {
public:
    DrawerType drawerType = DrawerType::HUD;
    VectorGraphyType type = VectorGraphyType::Line;
    float radius = 0;
    float thickness = 0.1f;
    Vector3 offset;
    /// Degrees: the direction of a line, the sweep of an arc.
    float selfEular = 0;
    Color graphColor{1, 1, 1, 1};
    std::vector<Vector3> polylinePath;
    /// In whose space a figure of the scene is drawn.
    Ref<Transform> targetTransform;

    void SetTarget(Transform* target) { targetTransform = target; }

    FIELDS(VectorGraphDrawer, drawerType, type, radius, thickness, offset, selfEular, graphColor)
};

}  // namespace Quillory
