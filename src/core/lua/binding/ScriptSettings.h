#pragma once

#include <cstdint>

namespace Quillory {

/// Settings for running scripts. Access them with `Runtime::State<ScriptSettings>()`. The `LuaManager` reads them in
/// `Init`.
struct ScriptSettings {
    /// Maximum memory that all scripts together may use, in bytes.
    int64_t maxMemory = int64_t(512) << 20;
    /// Maximum duration of one call from native code, in seconds.
    float maxCallSeconds = 10;
    /// Whether scripts print to the standard output as well as to the log.
    bool printToStandardOutput = false;
};

}  // namespace Quillory
