#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Quillory {

/// Computes the MD5 hash of data that arrives in pieces. Use it for comparing files and texts, not for security.
class Md5 {
public:
    Md5();

    void Add(std::string_view bytes);
    /// Returns the hash as 32 lower-case hexadecimal digits. Nothing can be added afterwards.
    std::string Hex();

    static std::string Of(std::string_view bytes);
    /// Returns nullopt if the file can't be read.
    static std::optional<std::string> OfFile(const std::string& file);

private:
    std::shared_ptr<void> mState;
};

}  // namespace Quillory
