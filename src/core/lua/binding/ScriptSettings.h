#pragma once

#include <cstdint>

namespace Quillory {

/// What holds for the next script state: `Runtime::State<ScriptSettings>()`.
struct ScriptSettings {
    /// For all that scripts hold, in bytes.
    int64_t largestMemory = int64_t(512) << 20;
    /// For one call from native code, in seconds.
    float longestCall = 10;
    /// What scripts print goes to the log, and headless also there.
    bool printToStandardOutput = false;
};

}  // namespace Quillory
