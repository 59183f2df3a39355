#pragma once

#include <map>
#include <optional>
#include <string>

namespace Quillory {

/// Reads text line by line.
class ByteReader {
public:
    explicit ByteReader(std::string bytes) : mBuffer(std::move(bytes)) {}
    /// Reads a whole file. Throws `Error` if that fails.
    static ByteReader Open(const std::string& path);

    bool canRead() const { return mOffset < mBuffer.size(); }
    /// Returns the next line, or nullopt at the end. If `skipEmptyLines` is true, also skips tabs and other control
    /// characters at the start of the line. If it is false, "\r\n" counts as two line breaks with an empty line
    /// between.
    std::optional<std::string> ReadLine(bool skipEmptyLines = true);
    /// Reads the remaining lines of the form "key = value". Skips lines that begin with "//" or have only one part,
    /// such as "key=" and "=value".
    std::map<std::string, std::string> ReadDictionary();

private:
    std::string mBuffer;
    size_t mOffset = 0;
};

}  // namespace Quillory
