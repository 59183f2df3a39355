#pragma once

#include "engine/content/FieldList.h"
#include "engine/scene/Transform.h"

namespace Quillory {

enum class LocalObstacleType { Sphere = 0, Line = 1 };

/// Marks an obstacle that crowds of monsters walk around.
class StaticObstacleAgent final : public Component {
public:
    LocalObstacleType eType = LocalObstacleType::Sphere;
    float Radius = 0.5f;
    Vector3 WallStart, WallEnd;
    Ref<Transform> StartNode, EndNode;

    FIELDS(StaticObstacleAgent, eType, Radius, WallStart, WallEnd, StartNode, EndNode)

    std::pair<Vector3, Vector3> GetWallData() const { return {WallStart, WallEnd}; }
    /// Draws the obstacle as debug lines for this frame.
    void DrawSelected() const;
};

}  // namespace Quillory
