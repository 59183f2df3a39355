#pragma once

#include <map>
#include <optional>
#include <string>

namespace Quillory {

/// Reads a text line by line.
class ByteReader {
public:
    explicit ByteReader(std::string bytes) : mBuffer(std::move(bytes)) {}
    /// A reader of a whole file. Throws `Error` when the file cannot be read.
    static ByteReader Open(const std::string& path);

    bool canRead() const { return mOffset < mBuffer.size(); }
    /// The next line; none at the end. Skipping empty lines also skips tabs and other control characters ahead of it.
    std::optional<std::string> ReadLine(bool skipEmptyLines = true);
    /// The remaining lines of the form "key = value". Lines that begin with "//" or lack one of the two are left out.
    std::map<std::string, std::string> ReadDictionary();

private:
    std::string mBuffer;
    size_t mOffset = 0;
};

}  // namespace Quillory
