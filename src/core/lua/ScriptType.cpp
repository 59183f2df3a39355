#include "core/lua/ScriptType.h"

#include "engine/base/Error.h"

namespace Quillory {

void ThrowWrongKind(ScriptStack stack, int position, const char* expected) {
    std::string text = position > 0 ? "argument " + std::to_string(position) + ": " : "";
    throw Error(text + expected + " expected, got " + stack.NameOf(position));
}

std::string ToScriptBytes(uint64_t value) {
    std::string bytes(8, 0);
    for (char& byte : bytes) {
        byte = static_cast<char>(value);
        value >>= 8;
    }
    return bytes;
}

uint64_t FromScriptBytes(std::string_view bytes) {
    uint64_t value = 0;
    for (size_t i = bytes.size(); i-- > 0;) value = value << 8 | static_cast<uint8_t>(bytes[i]);
    return value;
}

}  // namespace Quillory
