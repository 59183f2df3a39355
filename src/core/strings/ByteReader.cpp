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
        const size_t key = std::min(line->find_first_not_of('='), line->size());
        const size_t equals = std::min(line->find('=', key), line->size());
        const size_t value = line->find_first_not_of('=', equals);
        if (value == line->npos) continue;
        values[std::string(Trim(line->substr(key, equals - key)))] = ReplaceAll(Trim(line->substr(value)), "\\n", "\n");
    }
    return values;
}

}  // namespace Quillory
