#include "core/strings/ByteReader.h"

#include "core/strings/StringFunctions.h"
#include "engine/base/Error.h"
#include "engine/files/Files.h"

namespace Quillory {

ByteReader ByteReader::Open(const std::string& path) {
    auto bytes = Files::Read(path);
    if (!bytes) throw Error("Cannot read " + path);
    return ByteReader(std::move(*bytes));
}

std::optional<std::string> ByteReader::ReadLine(bool skipEmptyLines) {
    const auto isControl = [](char letter) { return static_cast<uint8_t>(letter) < 32; };
    while (skipEmptyLines && canRead() && isControl(mBuffer[mOffset])) ++mOffset;
    if (!canRead()) return std::nullopt;
    const size_t end = std::min(mBuffer.find_first_of("\n\r", mOffset), mBuffer.size());
    std::string line = mBuffer.substr(mOffset, end - mOffset);
    mOffset = end + 1;
    return line;
}

std::map<std::string, std::string> ByteReader::ReadDictionary() {
    std::map<std::string, std::string> values;
    while (const auto line = ReadLine()) {
        if (line->starts_with("//")) continue;

        // Split the line at the first "=". Ignore others directly before the key or the value: "=a==b" means "a=b".
        const size_t keyStart = std::min(line->find_first_not_of('='), line->size());
        const size_t keyEnd = std::min(line->find('=', keyStart), line->size());
        const size_t valueStart = line->find_first_not_of('=', keyEnd);
        const bool hasValue = valueStart != line->npos;
        if (!hasValue) continue;

        // A line break in the value is written as "\n".
        const std::string key(Trim(line->substr(keyStart, keyEnd - keyStart)));
        values[key] = ReplaceAll(Trim(line->substr(valueStart)), "\\n", "\n");
    }
    return values;
}

}  // namespace Quillory
