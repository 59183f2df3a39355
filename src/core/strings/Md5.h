#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Quillory {

/// The MD5 of bytes that come piece by piece. For comparing files and texts only, it protects nothing.
class Md5 {
public:
    Md5();

    void Add(std::string_view bytes);
    /// The sum as 32 lower-case digits. Nothing can be added after it.
    std::string Hex();

    static std::string Of(std::string_view bytes);
    /// None for a file that cannot be read.
    static std::optional<std::string> OfFile(const std::string& file);

private:
    std::shared_ptr<void> mState;
};

}  // namespace Quillory
