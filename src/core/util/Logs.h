#pragma once

#include <string_view>

namespace Quillory {

/// Whether this build logs in by itself.
constexpr bool IsAutoLoginDefine() {
    return false;
}

/// What scripts log.
namespace Util {

/// Does nothing: for messages that only matter while a script is written.
inline void Log(std::string_view) {}
void Log_Dev(std::string_view text);
/// Writes a warning to the log file, only in builds that log in by themselves.
void LogWarning(std::string_view text);
/// Logs an error. When the log fails, the text goes into the file "Game/TXT/CrashLog.txt" of the application's data.
void LogError(std::string_view text);
void EnableLogger(bool on);

}  // namespace Util

}  // namespace Quillory
