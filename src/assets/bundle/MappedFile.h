#pragma once

#include <string>
#include <string_view>

namespace Quillory {

struct MappedRange;

/// A file whose pages come into memory as they are used. Where somebody else cuts it short meanwhile, it reads as
/// zeros and is no longer `Intact`.
class MappedFile {
public:
    /// Opens the file. Throws `Error` with the reason.
    explicit MappedFile(const std::string& path);
    ~MappedFile();
    MappedFile(const MappedFile&) = delete;

    std::string_view Bytes() const { return mBytes; }
    bool Intact() const;
    /// Lets the system fetch the pages of a piece ahead of their use.
    static void Prefetch(std::string_view piece);

private:
    std::string_view mBytes;
    MappedRange* mRange;
    /// The last byte that is not zero, and its place: a cut ahead of it shows there, also within a page.
    size_t mLastPlace = 0;
    char mLastByte = 0;
};

}  // namespace Quillory
