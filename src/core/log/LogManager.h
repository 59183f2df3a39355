#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// The log file: lines about timing and flow, off unless the setting "log-file" is "yes". The path carries the minute,
/// so a run that goes on writes several files. Never throws.
class LogManager {
public:
    /// Whether the log file is on. Ask before putting together a costly message.
    static bool Enabled();
    /// The path of this minute's file: "Log/2024-03-05 9_07_MODEL.txt" in the persistent data folder.
    static std::string filePath();
    static void Log(std::string_view message);
    /// The message with the seconds since the start ahead of it.
    static std::string LogFormat(std::string_view message);
    /// Appends a text to the log file, which is closed between two writes.
    static void WriteToStream(std::string_view text);
};

}  // namespace Quillory
