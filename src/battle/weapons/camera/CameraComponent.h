#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// View angles of the player's camera that are not his facing.
class CameraComponent final : public IComponent {
public:
    /// The angles in degrees that the player's drags last asked for.
    Vector3 TargetEulerAngle;

    const Vector3& GetEulerAngle() const { return EulerAngle; }
    void SetEulerAngle(const Vector3& angles) {
        EulerAngle = angles;
        bDirty = true;
    }
    /// Whether the angles have changed since the camera last thought of telling the server.
    bool IsDirty() const { return bDirty; }
    void ClearDirty() { bDirty = false; }

    const Vector3& GetInitForwardDir() const { return InitForwardDir; }
    void SetInitForwardDir(const Vector3& direction) { InitForwardDir = direction; }

private:
    Vector3 EulerAngle, InitForwardDir;
    bool bDirty = false;
};

}  // namespace Quillory
