#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Delegate.h"

namespace Quillory {

/// What the telemetry needs of the version files and the scripts: `Runtime::State<TelemetrySources>()`. The start puts
/// them in.
struct TelemetrySources {
    using Source = Delegate<std::string()>;

    Source uploadMask = [] { return std::string(); };
    /// Of the installed application, and of its resources.
    Source AppVersion = uploadMask, SourceVersion = uploadMask;
    /// The player that the scripts have logged in.
    Delegate<int64_t()> playerId = [] { return int64_t{0}; };
    /// The `ChannelClientType` of the last login.
    Delegate<int32_t()> accountType = [] { return 0; };
};

}  // namespace Quillory
