#pragma once

#include "engine/base/Error.h"
#include "engine/base/Format.h"

namespace Quillory {

/// Assertions for battle code. A failed assertion throws, which ends the current callback. The battle log below is
/// disabled: its functions do nothing.
class GameDebug {
public:
    static void Assert(bool condition) {
        if (!condition) throw Error("GAME ASSERT FAILED");
    }
    /// Throws `Error` with the formatted message if the condition is false.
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
