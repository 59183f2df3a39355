#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

enum class HapticPreset : int32_t {
    None = -1,
    Selection,
    Success,
    Warning,
    Failure,
    LightImpact,
    MediumImpact,
    HeavyImpact,
    RigidImpact,
    SoftImpact,
};

/// The device's vibration motor. Use it through `Runtime::State<Haptics>()`. Does nothing until the callbacks are set.
struct Haptics {
    Delegate<void(HapticPreset preset)> playPreset;
    /// Vibrates at a constant strength. Amplitude and frequency are between 0 and 1.
    Delegate<void(float amplitude, float frequency, float seconds)> playConstant;
};

}  // namespace Quillory
