#pragma once

#include "engine/base/Delegate.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

struct GyroscopeReading {
    /// In the device's own, right-handed space.
    Quaternion attitude;
    /// Radians a second about its three axes, without the sensor's drift.
    Vector3 rotationRateUnbiased;
};

/// How the device is held. There is none until a platform or a test puts a sensor in.
struct Gyroscope {
    static Gyroscope& Current();

    /// Gives the reading at so many unscaled seconds since the first frame.
    Delegate<GyroscopeReading(double)> sensor;
    bool enabled = false;
    /// Seconds between two readings; 0 for a new one each time.
    float updateInterval = 0;

    bool Supported() const { return sensor.Alive(); }
    /// At rest while there is none, or it is switched off.
    GyroscopeReading Read() const;
};

}  // namespace Quillory
