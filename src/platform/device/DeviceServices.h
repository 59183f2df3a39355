#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

class SceneObject;

/// The services of the device, its store and its makers, each behind one callback. What nobody has put in works
/// offline and sends nothing: `Runtime::State<DeviceServices>()`.
struct DeviceServices {
    /// Product analytics: reports "Available" or the reason why not, and may do so later.
    Delegate<void(const Delegate<void(const std::string& status)>& done)> checkAnalytics;
    Delegate<void(const std::string& event)> logAnalyticsEvent;
    /// Lets analytics and crash reports collect from here on.
    Delegate<void()> startCollecting;
    Delegate<void(SceneObject& object)> startCrashReport;
    Delegate<void(const std::string& line)> addToCrashReport;

    /// How many seconds the preset vibrates.
    Delegate<float(const std::string& preset)> hapticDuration;
    /// Whether the player lets the device vibrate.
    bool hapticsEnabled = true;

    /// Takes code that changes the running program. It must check who signed it; none is put in here.
    Delegate<void(std::string_view code)> loadCodePatch;

    static DeviceServices& Get();
};

}  // namespace Quillory
