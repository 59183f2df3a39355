#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

class OcclusionMeshRenders;

/// Attached to the player's actor. Contains the scenery that is see-through because it would hide the actor.
class OcclusionCullingComponent final : public IComponent {
public:
    std::vector<Ref<OcclusionMeshRenders>> _renderers;

    /// Restores the scenery's normal look.
    void InternalDestroy() override;
};

}  // namespace Quillory
