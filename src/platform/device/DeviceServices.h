#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

class SceneObject;

/// Optional services of the device and its app store. Each is a callback, and does nothing unless it is set. Use them
/// through `DeviceServices::Get()`.
struct DeviceServices {
    /// Checks whether analytics is available. Calls `done`, possibly later, with "Available" or the reason why it
    /// isn't.
    Delegate<void(const Delegate<void(const std::string& status)>& done)> checkAnalytics;
    Delegate<void(const std::string& event)> logAnalyticsEvent;
    /// Allows analytics and crash reports to start collecting data.
    Delegate<void()> startCollecting;
    Delegate<void(SceneObject& object)> startCrashReport;
    Delegate<void(const std::string& line)> addToCrashReport;

    /// Returns the duration of a vibration preset in seconds.
    Delegate<float(const std::string& preset)> hapticDuration;
    /// Whether the player has enabled vibration.
    bool hapticsEnabled = true;

    /// Loads code that patches the running program. An implementation must verify the code's signature. Not set by
    /// default.
    Delegate<void(std::string_view code)> loadCodePatch;

    static DeviceServices& Get();
};

}  // namespace Quillory
