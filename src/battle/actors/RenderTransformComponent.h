#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// On what is shown: the drawn side of an entity.
class RenderTransformComponent final : public IComponent {
public:
    /// Marked as the target of the local player's aim.
    bool isLock = false;

    void Reactivate(Entity&) override { InternalDestroy(); }
    void InternalDestroy() override { isLock = false; }
};

}  // namespace Quillory
