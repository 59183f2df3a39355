#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The poses between which a remote player is shown.
class NetPlayerSnapshotsComponent final : public IComponent {
public:
    /// The seconds of the pose that is shown, and the way to the next. Leaves both alone while there is none.
    void GetCurrentLerpFrameInfo(float& time, float& fraction) const;
};

}  // namespace Quillory
