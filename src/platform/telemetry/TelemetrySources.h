#pragma once

#include <string>

#include "engine/base/Delegate.h"

namespace Quillory {

/// What the telemetry needs of the version files: `Runtime::State<TelemetrySources>()`. The start puts them in.
struct TelemetrySources {
    using Source = Delegate<std::string()>;

    Source uploadMask = [] { return std::string(); };
    /// Of the installed application, and of its resources.
    Source AppVersion = uploadMask, SourceVersion = uploadMask;
};

}  // namespace Quillory
