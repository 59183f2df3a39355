#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Delegate.h"

namespace Quillory {

/// What the telemetry needs of the version files and the scripts: `Runtime::State<TelemetrySources>()`. The start puts
/// them in.
struct TelemetrySources {
    using Source = Delegate<std::string()>;

    Source uploadMask;
    /// The versions of the installed application and of its resources.
    Source AppVersion, SourceVersion;
    /// The id of the player that the scripts have logged in.
    Delegate<int64_t()> playerId;
    /// The `ChannelClientType` of the last login.
    Delegate<int32_t()> accountType;
};

}  // namespace Quillory
