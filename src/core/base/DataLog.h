#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// Reports of measured values: files of the folder "Log" in the persistent data, in UTF-16 without a mark.
class DataLog {
public:
    static void Append(const std::string& name, std::string_view text);
    /// In place of an older file of that name.
    static void Write(const std::string& name, std::string_view text);
};

}  // namespace Quillory
