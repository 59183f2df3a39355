#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// Writes files to the folder "Log" in the persistent data folder, as little-endian UTF-16 without a byte order mark.
class DataLog {
public:
    static std::string PathOf(const std::string& name);
    static void Append(const std::string& name, std::string_view text);
    /// Writes a new file, which replaces an existing one of the same name.
    static void Write(const std::string& name, std::string_view text);
};

}  // namespace Quillory
