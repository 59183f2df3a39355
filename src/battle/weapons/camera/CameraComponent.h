#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// View angles of the player's camera that don't depend on where the player is facing.
class CameraComponent final : public IComponent {
public:
    /// The angles after the player's last drag, in degrees.
    Vector3 TargetEulerAngle;

    const Vector3& GetEulerAngle() const { return EulerAngle; }
    void SetEulerAngle(const Vector3& angles) {
        EulerAngle = angles;
        bDirty = true;
    }
    /// Whether the angles have changed since the last call of `ClearDirty`.
    bool IsDirty() const { return bDirty; }
    void ClearDirty() { bDirty = false; }

    const Vector3& GetInitForwardDir() const { return InitForwardDir; }
    void SetInitForwardDir(const Vector3& direction) { InitForwardDir = direction; }

private:
    Vector3 EulerAngle, InitForwardDir;
    bool bDirty = false;
};

}  // namespace Quillory
