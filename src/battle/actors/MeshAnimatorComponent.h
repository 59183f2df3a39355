#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

class Transform;

/// The baked animation of a monster in a crowd.
class MeshAnimatorComponent final : public IComponent {
public:
    void SetAnimator(Transform* /*root*/) { NotBuiltYet("MeshAnimatorComponent::SetAnimator"); }
};

}  // namespace Quillory
