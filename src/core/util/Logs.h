#pragma once

#include <string_view>

/// What scripts log, and some of the game with them.
namespace Quillory::Util {

/// Nothing: for messages that only matter while a script is written.
inline void Log(std::string_view) {}
void Log_Dev(std::string_view text);
/// To the log file, in builds that log in by themselves only.
void LogWarning(std::string_view text);
/// When the log fails, the text goes into the file "Game/TXT/CrashLog.txt" of the application's data.
void LogError(std::string_view text);
void EnableLogger(bool on);

/// Whether this build logs in by itself.
constexpr bool IsAutoLoginDefine() { return false; }

}  // namespace Quillory::Util
