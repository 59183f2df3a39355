#pragma once

#include <cstdint>

namespace Quillory {

/// What holds for the next script state: `Runtime::State<ScriptSettings>()`.
struct ScriptSettings {
    /// The most memory that all that scripts hold may take, in bytes.
    int64_t largestMemory = int64_t(512) << 20;
    /// The longest that one call from native code may take, in seconds.
    float longestCall = 10;
    /// Whether what scripts print also goes to the standard output, and not only to the log.
    bool printToStandardOutput = false;
};

}  // namespace Quillory
