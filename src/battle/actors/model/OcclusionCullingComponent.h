#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

class OcclusionMeshRenders;

/// On the actor whom the player steers: the scenery that is seen through because it hides him.
class OcclusionCullingComponent final : public IComponent {
public:
    std::vector<Ref<OcclusionMeshRenders>> _renderers;

    /// Lets all the scenery look as usual again.
    void InternalDestroy() override;
};

}  // namespace Quillory
