#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/base/NotBuiltYet.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Puts an actor where the server says.
class InitialPositionComponent final : public IComponent {
public:
    /// Only what is seen of him. The direction is a rotation as it travels.
    void SetOpenShowPositionAndRotation(const Vector3&, const Vector4&) {
        NotBuiltYet("InitialPositionComponent::SetOpenShowPositionAndRotation");
    }
};

}  // namespace Quillory
