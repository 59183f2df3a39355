#include "engine/input/Gyroscope.h"

#include "engine/base/Runtime.h"
#include "engine/time/Time.h"

namespace Quillory {

Gyroscope& Gyroscope::Current() {
    return Runtime::State<Gyroscope>();
}

GyroscopeReading Gyroscope::Read() const {
    if (!enabled) return {};
    const double now = Time::UnscaledNow();
    return sensor.CallOr({}, updateInterval > 0 ? now - std::fmod(now, updateInterval) : now);
}

}  // namespace Quillory
