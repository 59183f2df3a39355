/*
 * Builds the error for an unsuitable script value, and turns 64-bit integers into 8 bytes and
 * back.
 */
#include "core/lua/ScriptType.h"

#include "core/lua/ScriptObjectTypes.h"

namespace Quillory {

void ThrowWrongKind(ScriptStack stack, int position, const char* expected) {
    const ScriptObject* object = ObjectAt(stack, position);
    std::string given = object ? TypeName(object->Type()) : stack.NameOf(position);
    if (object && !object->Alive()) given += " that is gone";
    // Only positive positions are named as arguments; otherwise the message starts with the
    // expected kind.
    const std::string place = position > 0 ? "argument " + std::to_string(position) + ": " : "";
    throw Error(place + expected + " expected, got " + given);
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
    // Starts at the last byte, which is the highest: {2, 1, 0, ...} ends as 1 << 8 | 2 = 258.
    for (size_t i = bytes.size(); i-- > 0;) value = value << 8 | static_cast<uint8_t>(bytes[i]);
    return value;
}

}  // namespace Quillory
