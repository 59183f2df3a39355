#pragma once

#include <cstdint>

#include "engine/math/Quaternion.h"

namespace Quillory {

/// What the peers are told of an actor that one client drives; in metres and seconds.
struct PhysicSyncState {
    /// The time of the state in milliseconds.
    int64_t mTimeStamp = 0;
    Vector3 position;
    Quaternion rotation;
    Vector3 velocity, accelerationVelocity;
};

}  // namespace Quillory
