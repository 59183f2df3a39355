#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

enum class MonsterFallingStatus { None = 0, Start = 1, Falling = 2, FakeFalling = 3 };

/// On a monster above a pit.
class PVE2MonsterFallingComponent final : public IComponent {
public:
    MonsterFallingStatus Status = MonsterFallingStatus::None;

    bool CanUpdateHeight() const { return Status == MonsterFallingStatus::Start; }
    bool CanAttack() const { return Status == MonsterFallingStatus::Start; }
    /// A dead one does not fall.
    void StartFalling();
};

}  // namespace Quillory
