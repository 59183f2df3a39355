#pragma once

#include "assets/pools/Loan.h"
#include "ecs/world/GameComponents.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

/// The shrinking circle of a battle royale; on the scene entity.
class PoisonCircleComponent final : public IComponent {
public:
    /// The drawn circle.
    LentObject poisonCircle;
    Vector3 curRedCircleCenter;

    /// Makes and places it, once a battle.
    void EnterGame(int64_t /*roundBeginTime*/) { NotBuiltYet("PoisonCircleComponent::EnterGame"); }
};

}  // namespace Quillory
