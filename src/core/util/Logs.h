#pragma once

#include <string_view>

/// What scripts log, and some of the game with them.
namespace Quillory::Util {

/// Does nothing: for messages that only matter while a script is written.
inline void Log(std::string_view) {}
void Log_Dev(std::string_view text);
/// Writes a warning to the log file, only in builds that log in by themselves.
void LogWarning(std::string_view text);
/// Logs an error. When the log fails, the text goes into the file "Game/TXT/CrashLog.txt" of the application's data.
void LogError(std::string_view text);
void EnableLogger(bool on);

/// Whether this build logs in by itself.
constexpr bool IsAutoLoginDefine() {
    return false;
}

}  // namespace Quillory::Util
