#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// Log file for timing and control flow. Disabled unless the setting "log-file" is "yes". Starts a new file
/// every minute. Never throws.
class LogManager {
public:
    /// Whether the log file is enabled. Check this before building an expensive message.
    static bool Enabled();
    /// Path of the current minute's file: "Log/2024-03-05 9_07_MODEL.txt" in the persistent data folder.
    static std::string filePath();
    static void Log(std::string_view message);
    /// Returns the message, prefixed with the seconds since the game started.
    static std::string LogFormat(std::string_view message);
    /// Appends text to the log file, even if it is disabled. The file is closed after each write.
    static void WriteToStream(std::string_view text);
};

}  // namespace Quillory
