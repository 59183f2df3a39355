/*
 * Converts plain values between C++ and the script stack: booleans, numbers, 64-bit integers and
 * strings. For each type, `Fits` only rates a value, so that overloads can be compared without an
 * exception, while `Read` converts it and reports a mismatch through `ThrowWrongType`. 64-bit
 * values travel as byte strings, built and parsed by `ToScriptBytes` and `FromScriptBytes`. The
 * variants for owned strings and C strings build on the `std::string_view` reader, so they accept
 * the same values.
 */
#include "core/lua/binding/ScriptType.h"

#include "core/lua/binding/ScriptObjectTypes.h"
#include "engine/base/TypeName.h"

namespace Quillory {

std::string TypeNameOf(ScriptStack stack, int position) {
    const ScriptObject* object = ObjectAt(stack, position);
    std::string name = object ? TypeName(object->Type()) : stack.TypeName(position);
    // The suffixes explain why an object was rejected even though its type name looks right; both
    // can apply.
    if (object && !object->Alive()) name += " that is gone";
    if (object && object->ReadOnly()) name += " that may only be read";
    return name;
}

void ThrowWrongType(ScriptStack stack, int position, const char* expected) {
    // Positions counted from the top of the stack, such as -1, don't name an argument, so they get
    // no prefix.
    const std::string prefix = position > 0 ? "argument " + std::to_string(position) + ": " : "";
    throw Error(prefix + expected + " expected, got " + TypeNameOf(stack, position));
}

Fit ScriptType<bool>::Fits(ScriptStack stack, int position) {
    if (stack.TypeOf(position) == ScriptStack::Type::Bool) return Fit::Exact;
    return stack.IsNil(position) ? Fit::Converts : Fit::No;
}

bool ScriptType<bool>::Read(ScriptStack stack, int position) {
    // Nil rates as `Converts`, so it passes this check.
    if (Fits(stack, position) == Fit::No) ThrowWrongType(stack, position, "boolean");
    return stack.Bool(position);
}

double ReadNumber(ScriptStack stack, int position) {
    double value;
    if (!stack.Number(position, value)) ThrowWrongType(stack, position, "number");
    return value;
}

Fit NumberFits(ScriptStack stack, int position) {
    double value;
    if (!stack.Number(position, value)) return Fit::No;
    return stack.TypeOf(position) == ScriptStack::Type::Number ? Fit::Exact : Fit::Converts;
}

Fit WholeNumberFits(ScriptStack stack, int position) {
    double value;
    if (!stack.Number(position, value)) return Fit::No;
    // A fraction still fits, but one step worse: 2.5 rates 101 and 2 rates 0. A floating-point
    // overload rates 0 for 2.5 and so beats an integer one.
    return value == std::floor(value) ? NumberFits(stack, position) : Worsen(Fit::Converts, 1);
}

std::string ToScriptBytes(uint64_t value) {
    std::string bytes(8, 0);
    for (char& byte : bytes) {
        // The cast keeps the lowest byte: 0x0102 gives 02, 01, then six zero bytes.
        byte = static_cast<char>(value);
        value >>= 8;
    }
    return bytes;
}

uint64_t FromScriptBytes(std::string_view bytes) {
    uint64_t value = 0;
    // Starts at the last byte, the most significant one. Without the cast to `uint8_t`, a negative
    // `char` would be sign-extended and overwrite the higher bits.
    for (size_t i = bytes.size(); i-- > 0;) value = value << 8 | static_cast<uint8_t>(bytes[i]);
    return value;
}

void ScriptType<ScriptFixed64>::Push(ScriptStack stack, ScriptFixed64 number) {
    stack.PushString(ToScriptBytes(number.value));
}

Fit ScriptType<ScriptFixed64>::Fits(ScriptStack stack, int position) {
    // Numbers are handled before `String` is asked, so their digits can't be mistaken for 8 raw
    // bytes.
    if (stack.TypeOf(position) == ScriptStack::Type::Number) return Fit::Converts;
    std::string_view bytes;
    return stack.String(position, bytes) && bytes.size() == 8 ? Fit::Exact : Fit::No;
}

ScriptFixed64 ScriptType<ScriptFixed64>::Read(ScriptStack stack, int position) {
    if (stack.TypeOf(position) == ScriptStack::Type::Number) {
        return {FromScriptNumber<uint64_t>(ReadNumber(stack, position))};
    }
    std::string_view bytes;
    if (!stack.String(position, bytes) || bytes.size() != 8) ThrowWrongType(stack, position, "64-bit value (8 bytes)");
    return {FromScriptBytes(bytes)};
}

Fit ScriptType<std::string_view>::Fits(ScriptStack stack, int position) {
    const auto kind = stack.TypeOf(position);
    if (kind == ScriptStack::Type::String) return Fit::Exact;
    // Rates 102, behind a fraction passed as an integer (101).
    if (kind == ScriptStack::Type::Number) return Worsen(Fit::Converts, 2);
    return stack.IsNil(position) ? Fit::Converts : Fit::No;
}

std::string_view ScriptType<std::string_view>::Read(ScriptStack stack, int position) {
    std::string_view text;
    if (!stack.String(position, text) && !stack.IsNil(position)) ThrowWrongType(stack, position, "string");
    return text;
}

void ScriptType<std::string>::Push(ScriptStack stack, const std::string& value) {
    stack.PushString(value);
}

std::string ScriptType<std::string>::Read(ScriptStack stack, int position) {
    return std::string(ScriptType<std::string_view>::Read(stack, position));
}

void ScriptType<const char*>::Push(ScriptStack stack, const char* value) {
    if (value) stack.PushString(value);
    else stack.PushNil();
}

const char* ScriptType<const char*>::Read(ScriptStack stack, int position) {
    const char* text = ScriptType<std::string_view>::Read(stack, position).data();
    // An empty view without data has a null pointer, so callers get a valid C string instead. A
    // null pushed as nil therefore comes back as "".
    return text ? text : "";
}

}  // namespace Quillory
