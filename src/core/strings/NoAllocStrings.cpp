#include "core/strings/NoAllocStrings.h"

#include "core/strings/Utf16.h"
#include "engine/base/Debug.h"

namespace Quillory {

void StringExtension::ToLowerNoAlloc(std::u16string& kSource) {
    for (char16_t& unit : kSource) unit = ToLower(unit);
}

void StringHelper::Encode(std::span<uint8_t, 8> writer, int32_t nMsgLen, int32_t nMsgId) {
    std::memcpy(writer.data(), &nMsgLen, 4);
    std::memcpy(writer.data() + 4, &nMsgId, 4);
}

void StringHelper::ConcateNoAlloc(std::string_view s1, std::string_view s2, std::string& toFill, size_t nBufferSize) {
    if (s1.size() + s2.size() > nBufferSize) return Debug::LogError("string buffer overrun!");
    toFill.assign(s1).append(s2);
}

bool StringHelper::FirstOfNoAlloc(std::string_view str, char split, std::string& toFill, size_t nBufferSize) {
    if (str.empty()) {
        toFill.clear();
        return true;
    }
    const size_t length = str.find(split);
    if (length == str.npos) {
        toFill.clear();
        return false;
    }
    if (length > nBufferSize) {
        Debug::LogError("string buffer overrun!");
        return false;
    }
    toFill.assign(str, 0, length);
    return true;
}

}  // namespace Quillory
