#pragma once

#include "engine/content/FieldList.h"
#include "engine/scene/Transform.h"

namespace Quillory {

/// The points of a path through the scene, in order.
class MovePathList final : public Component {
public:
    std::vector<Ref<Transform>> transforms;

    FIELDS(MovePathList, transforms)
};

/// Attached to a platform in the scene that the server moves back and forth. The points of its path must not be its
/// children, and none may be at the origin.
class PhysicsMoverProxy final : public Component {
public:
    /// The number that identifies the platform in the server's messages.
    int32_t Index = 0;
    Ref<MovePathList> PathList;
    /// Template of the visible model, which follows the platform smoothly. Created when the server first sends the
    /// platform's position.
    std::string RenderModelPath;
    /// In metres per second.
    float MoveSpeed = 0;

    FIELDS(PhysicsMoverProxy, Index, PathList, RenderModelPath, MoveSpeed)
};

}  // namespace Quillory
