#pragma once

#include "engine/base/Delegate.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

struct GyroscopeReading {
    /// Orientation of the device, in the sensor's right-handed coordinate system.
    Quaternion attitude;
    /// Angular velocity in radians per second, corrected for the sensor's drift.
    Vector3 rotationRateUnbiased;
};

/// Measures the orientation and rotation of the device. Only supported if a platform or a test has set `sensor`.
struct Gyroscope {
    static Gyroscope& Current();

    /// Returns the reading at the given time, in unscaled seconds since the first frame.
    Delegate<GyroscopeReading(double)> sensor;
    bool enabled = false;
    /// Seconds between readings. If 0, each call of `Read` takes a new reading.
    float updateInterval = 0;

    bool Supported() const { return sensor.Alive(); }
    /// Returns the current reading. If the gyroscope is disabled or not supported, returns the reading of a device at
    /// rest.
    GyroscopeReading Read() const;
};

}  // namespace Quillory
