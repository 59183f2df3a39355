#pragma once

#include <exception>

#include "engine/base/Delegate.h"
#include "engine/base/Format.h"

namespace Quillory {

enum class LogLevel { Error, Assert, Warning, Log, Exception };

const char* Name(LogLevel level);

/// Receives a log message: the text, then the place where an exception was caught, such as "at Hero.Update" (empty for
/// all other messages), then the level.
using LogHandler = Delegate<void(std::string_view, std::string_view, LogLevel)>;

/// Writes to the log. Never throws. If there are no arguments, placeholders in the text aren't replaced. Messages from
/// worker threads reach the listeners in the next frame, on the main thread.
class Debug {
public:
    template <class... Arguments>
    static void Log(std::string_view text, const Arguments&... arguments) {
        Write(LogLevel::Log, text, {FormatArgument(arguments)...});
    }
    template <class... Arguments>
    static void LogWarning(std::string_view text, const Arguments&... arguments) {
        Write(LogLevel::Warning, text, {FormatArgument(arguments)...});
    }
    template <class... Arguments>
    static void LogError(std::string_view text, const Arguments&... arguments) {
        Write(LogLevel::Error, text, {FormatArgument(arguments)...});
    }
    /// Logs an exception thrown by a callback. `location` names the code that caught the exception.
    static void LogException(const std::exception& exception, std::string_view location) noexcept;

    /// The `Lua...` functions log messages from scripts, and mark them with "<Lua>".
    static void LuaLog(std::string_view text);
    static void LuaLogWarning(std::string_view text);
    /// Returns false if a listener may have missed the message, because the listener threw an exception or memory ran
    /// out.
    static bool LuaLogError(std::string_view text);

    /// Disables the levels that come after `last` in `LogLevel`. Exceptions are always logged.
    static void SetFilter(LogLevel last);
    static void SetEnabled(bool enabled);
    static bool Enabled();
    /// Sets whether messages are also written to the standard error stream. Enabled by default.
    static void SetConsoleOutput(bool console);

    static void Subscribe(const LogHandler& handler);
    static void Unsubscribe(const LogHandler& handler);

    /// Passes the messages of worker threads to the listeners. Called by the frame loop.
    static void DeliverQueued();

private:
    static bool Write(LogLevel level, std::string_view text, std::initializer_list<FormatArgument> arguments) noexcept;
};

}  // namespace Quillory
