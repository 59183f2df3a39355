#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

/// On a monster of the crowd while it falls off an edge and gets up again.
class PVE2MonsterFallingComponent final : public IComponent {
public:
    /// Until the fall has begun.
    bool CanAttack() const {
        NotBuiltYet("PVE2MonsterFallingComponent::CanAttack");
        return true;
    }
};

}  // namespace Quillory
