#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// A file whose pages come into memory as they are used. Where somebody else cuts it short meanwhile, it reads as
/// zeros.
class MappedFile {
public:
    /// Throws `Error` with the reason.
    explicit MappedFile(const std::string& path);
    ~MappedFile();
    MappedFile(const MappedFile&) = delete;

    std::string_view Bytes() const { return mBytes; }
    /// Lets the system fetch the pages of a piece ahead of their use.
    static void Prefetch(std::string_view piece);

private:
    std::string_view mBytes;
};

}  // namespace Quillory
