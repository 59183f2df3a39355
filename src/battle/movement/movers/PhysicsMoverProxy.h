#pragma once

#include "engine/content/FieldList.h"
#include "engine/scene/Transform.h"

namespace Quillory {

/// The points of a way through the scene, in their order.
class MovePathList final : public Component {
public:
    std::vector<Ref<Transform>> transforms;

    FIELDS(MovePathList, transforms)
};

/// On a platform of the scene that the server moves there and back. The points of its path are not its children, and
/// none lies on the origin.
class PhysicsMoverProxy final : public Component {
public:
    /// The number by which the server names the platform.
    int32_t Index = 0;
    Ref<MovePathList> PathList;
    std::string RenderModelPath;
    /// The speed in metres a second.
    float MoveSpeed = 0;

    FIELDS(PhysicsMoverProxy, Index, PathList, RenderModelPath, MoveSpeed)
};

}  // namespace Quillory
