#pragma once

#include <cstdint>

#include "engine/math/Quaternion.h"

namespace Quillory {

/// Position, rotation and velocity of an actor, as sent by the client that controls it. In metres and seconds.
struct PhysicSyncState {
    /// Timestamp in milliseconds.
    int64_t mTimeStamp = 0;
    Vector3 position;
    Quaternion rotation;
    Vector3 velocity, accelerationVelocity;
};

}  // namespace Quillory
