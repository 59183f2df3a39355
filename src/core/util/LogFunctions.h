#pragma once

#include <string_view>

namespace Quillory {

/// Whether this build logs in automatically.
constexpr bool IsAutoLoginDefine() {
    return false;
}

/// Logging for scripts.
namespace Util {

/// Does nothing. Scripts use it for messages that are only of interest during development.
inline void Log(std::string_view) {}
void Log_Dev(std::string_view text);
/// Writes a warning to the log file, but only in builds that log in automatically.
void LogWarning(std::string_view text);
/// Logs an error. If that fails, appends the text to "Game/TXT/CrashLog.txt" in the application's data folder instead.
void LogError(std::string_view text);
void EnableLogger(bool on);

}  // namespace Util

}  // namespace Quillory
