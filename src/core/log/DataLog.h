#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// The files of the folder "Log" in the persistent data: UTF-16, lowest byte first, without a mark.
class DataLog {
public:
    static std::string PathOf(const std::string& name);
    static void Append(const std::string& name, std::string_view text);
    /// Writes a file in place of an older one of that name.
    static void Write(const std::string& name, std::string_view text);
};

}  // namespace Quillory
