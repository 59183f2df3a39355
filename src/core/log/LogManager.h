#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// The log file: lines about timing and flow, off unless the setting "log-file" is "yes". The path carries the minute,
/// so a run that goes on writes several files. Never throws.
class LogManager {
public:
    /// Ask before putting together a costly message.
    static bool Enabled();
    /// "Log/2024-03-05 9_07_MODEL.txt" in the persistent data folder.
    static std::string filePath();
    static void Log(std::string_view message);
    /// The seconds since the start ahead of the message.
    static std::string LogFormat(std::string_view message);
    /// The file is closed between two writes.
    static void WriteToStream(std::string_view text);
};

}  // namespace Quillory
