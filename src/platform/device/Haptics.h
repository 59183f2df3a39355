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

/// The device's vibration motor: `Runtime::State<Haptics>()`. Until one is put in, nothing vibrates.
struct Haptics {
    Delegate<void(HapticPreset preset)> playPreset;
    /// Vibrates evenly, with amplitude and frequency from 0 to 1.
    Delegate<void(float amplitude, float frequency, float seconds)> playConstant;
};

}  // namespace Quillory
