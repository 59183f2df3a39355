#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

class OcclusionMeshRenders;

/// Attached to the local player's actor. Contains the parts of the scenery that are currently transparent, because they
/// are between the camera and the actor.
class OcclusionCullingComponent final : public IComponent {
public:
    std::vector<Ref<OcclusionMeshRenders>> _renderers;

    /// Makes the scenery opaque again.
    void InternalDestroy() override;
};

}  // namespace Quillory
