#pragma once

#include <string>
#include <string_view>

namespace Quillory {

struct MappedRange;

/// A memory-mapped file. If it is truncated while it is open, the missing part reads as zeros, and `Intact` returns
/// false.
class MappedFile {
public:
    /// Throws `Error` with the reason if the file can't be opened.
    explicit MappedFile(const std::string& path);
    ~MappedFile();
    MappedFile(const MappedFile&) = delete;

    std::string_view Bytes() const { return mBytes; }
    bool Intact() const;
    /// Asks the system to read a part of the file into memory in advance.
    static void Prefetch(std::string_view part);

private:
    std::string_view mBytes;
    MappedRange* mRange;
    /// Position of the last byte that isn't zero. If this byte becomes zero, the file has been truncated.
    size_t mLastNonZero = 0;
    /// Original value of the byte at `mLastNonZero`.
    char mLastByte = 0;
};

}  // namespace Quillory
