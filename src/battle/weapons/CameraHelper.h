#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// On the battle's camera: leads it after an actor.
class CameraHelper final : public Component {
public:
    /// What it turns about, seen from the actor.
    Vector3 cameraOffset;
    /// What a running animation of the camera adds.
    float cameraAnimDisOffset = 0;
    Vector3 cameraAnimPosOffset;
    /// Drags do not turn the view.
    bool banRotation = false;
    /// By how many degrees it looks down from his facing.
    float cameraAngle = 30;

    /// Whom it follows while the controls are handed over.
    GameEntity* GetSubCamTarget() const { return mSubCamTarget.Get(); }

private:
    EntityRef mSubCamTarget;
};

}  // namespace Quillory
