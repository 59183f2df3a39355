#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// View angles of the player's camera, independent of the direction in which the player faces.
class CameraComponent final : public IComponent {
public:
    /// The view angles in degrees to which the player's next drag will be added.
    Vector3 TargetEulerAngle;

    const Vector3& GetEulerAngle() const { return EulerAngle; }
    void SetEulerAngle(const Vector3& angles) {
        EulerAngle = angles;
        bDirty = true;
    }
    /// Returns whether the angles have changed since the last call of `ClearDirty`.
    bool IsDirty() const { return bDirty; }
    void ClearDirty() { bDirty = false; }

    const Vector3& GetInitForwardDir() const { return InitForwardDir; }
    void SetInitForwardDir(const Vector3& direction) { InitForwardDir = direction; }

private:
    Vector3 EulerAngle, InitForwardDir;
    bool bDirty = false;
};

}  // namespace Quillory
