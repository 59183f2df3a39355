#pragma once

#include <cstdint>

namespace Quillory {

/// Settings for the next script state: `Runtime::State<ScriptSettings>()`.
struct ScriptSettings {
    /// Maximum memory that all scripts together may use, in bytes.
    int64_t maxMemory = int64_t(512) << 20;
    /// Maximum duration of one call from native code, in seconds.
    float maxCallSeconds = 10;
    /// Whether scripts print to the standard output as well as to the log.
    bool printToStandardOutput = false;
};

}  // namespace Quillory
