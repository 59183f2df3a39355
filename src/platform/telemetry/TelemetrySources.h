#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Delegate.h"

namespace Quillory {

/// Values that telemetry needs from the version files and scripts. Set at startup in
/// `Runtime::State<TelemetrySources>()`.
struct TelemetrySources {
    using Source = Delegate<std::string()>;

    /// Returns `TAUpload` from the version file: a bit mask that selects which events are sent.
    Source uploadMask;
    /// `AppVersion` returns the version of the installed application, `SourceVersion` the version of its resources.
    Source AppVersion, SourceVersion;
    /// Returns the ID of the player who is logged in.
    Delegate<int64_t()> playerId;
    /// Returns the `ChannelClientType` of the last login.
    Delegate<int32_t()> accountType;
};

}  // namespace Quillory
