#pragma once

#include <exception>

#include "engine/base/Delegate.h"
#include "engine/base/Format.h"

namespace Quillory {

enum class LogLevel { Error, Assert, Warning, Log, Exception };

const char* Name(LogLevel level);

/// Text, stack text, level.
using LogHandler = Delegate<void(std::string_view, std::string_view, LogLevel)>;

/// The log. Never throws; a text without arguments is taken as it stands. Messages of worker threads reach the
/// listeners on the main thread, with the next frame.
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
    /// What escaped a callback, with the place that caught it.
    static void LogException(const std::exception& exception, std::string_view place) noexcept;

    /// Messages of the scripts, marked as theirs.
    static void LuaLog(std::string_view text);
    static void LuaLogWarning(std::string_view text);
    /// False when the message may be lost, since a listener failed or the memory is full.
    static bool LuaLogError(std::string_view text);

    /// Lets pass the levels from `Error` to this one in the order of `LogLevel`, and exceptions always.
    static void SetFilter(LogLevel last);
    static void SetEnabled(bool enabled);
    static bool Enabled();
    /// Whether messages also go to the standard error stream; they do unless switched off.
    static void SetConsole(bool console);

    static void Subscribe(const LogHandler& handler);
    static void Unsubscribe(const LogHandler& handler);

    /// Hands the messages of worker threads to the listeners; the frame loop calls it.
    static void DeliverQueued();

private:
    static bool Write(LogLevel level, std::string_view text, std::initializer_list<FormatArgument> arguments) noexcept;
};

}  // namespace Quillory
