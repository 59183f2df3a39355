#pragma once

#include "engine/base/Delegate.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

struct GyroscopeReading {
    /// Rotation of the device, in its own right-handed space.
    Quaternion attitude;
    /// In radians per second around the three axes, without the sensor's drift.
    Vector3 rotationRateUnbiased;
};

/// Measures how the device is held. Only supported if a platform or a test has set `sensor`.
struct Gyroscope {
    static Gyroscope& Current();

    /// Returns the reading at the given time, in unscaled seconds since the first frame.
    Delegate<GyroscopeReading(double)> sensor;
    bool enabled = false;
    /// Seconds between readings. If 0, each call of `Read` takes a new one.
    float updateInterval = 0;

    bool Supported() const { return sensor.Alive(); }
    /// Returns the current reading or, if the gyroscope is disabled or not supported, that of a device at rest.
    GyroscopeReading Read() const;
};

}  // namespace Quillory
