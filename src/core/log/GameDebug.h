#pragma once

#include "engine/base/Error.h"
#include "engine/base/Format.h"

namespace Quillory {

/// Assertions of the battle code, which end the callback that runs. The battle log beside them is switched off: its
/// calls leave nothing behind.
class GameDebug {
public:
    static void Assert(bool condition) {
        if (!condition) throw Error("GAME ASSERT FAILED");
    }
    /// Throws `Error` unless the condition holds. The text is put together only for a failure.
    template <class... Arguments>
    static void Assert(bool condition, std::string_view format, const Arguments&... arguments) {
        if (!condition) throw Error("GAME ASSERT FAILED : " + Format(format, arguments...));
    }

    static void Init(std::string_view /*logfilePath*/, std::string_view /*logBaseName*/, bool /*forward*/) {}
    static void Log(std::string_view) {}
    static void LogWarning(std::string_view) {}
    static void DumpLogBuffer() {}
    static void Cleanup() {}
    static void Shutdown() {}
};

}  // namespace Quillory
