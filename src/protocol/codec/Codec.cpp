/*
 * Encodes, decodes, compares and prints messages of any type, guided by the field table in
 * `MessageType` instead of code for each message. Encoding and decoding go through the type's own
 * `write` and `read` functions. Comparing and printing walk the fields: `CallWithKind` turns a
 * field's kind, known only at run time, into template arguments, and the matching template
 * accesses the member. Nested records lead back into the same functions.
 */
#include "protocol/codec/Codec.h"

#include <charconv>

#include "engine/base/Format.h"
#include "protocol/codec/MessageCodec.h"

namespace Quillory {

namespace {

template <FieldKind kind>
bool SameValue(const Value<kind>& a, const Value<kind>& b) {
    if constexpr (kind == FieldKind::OptionalString || kind == FieldKind::Bytes) {
        // Null equals only null, so a missing value differs from an empty one.
        return bool(a) == bool(b) && (!a || *a == *b);
    } else if constexpr (kind == FieldKind::Float) {
        // NaN is the only value that differs from itself. Without this case, a message containing
        // one would not even equal its own copy.
        const bool bothNaN = a != a && b != b;
        return a == b || bothNaN;
    } else {
        return a == b;
    }
}

/// Returns whether a field has the same value in both messages.
template <FieldKind kind, bool repeated>
bool SameField(const Field& field, const void* a, const void* b) {
    if constexpr (kind == FieldKind::Record && repeated) {
        const auto& left = MemberOf<kind, repeated>(field, a);
        const auto& right = MemberOf<kind, repeated>(field, b);
        if (left.size() != right.size()) return false;
        for (size_t i = 0; i < left.size(); ++i) {
            if (!Equal(*field.record, left.Records()[i], right.Records()[i])) return false;
        }
        return true;
    } else if constexpr (kind == FieldKind::Record) {
        const void* left = FindRecord(field, a);
        const void* right = FindRecord(field, b);
        // If either record is missing, the two are the same only if both are. A missing record
        // thus differs from one whose fields are all unset.
        if (!left || !right) return left == right;
        return Equal(*field.record, left, right);
    } else if constexpr (repeated) {
        return std::ranges::equal(MemberOf<kind, repeated>(field, a), MemberOf<kind, repeated>(field, b),
                                  SameValue<kind>);
    } else {
        return SameValue<kind>(MemberOf<kind, repeated>(field, a), MemberOf<kind, repeated>(field, b));
    }
}

/// Appends the bytes in quotes. Control characters are written as a backslash and their octal code: "\012" for a line
/// feed.
void Quote(std::string_view bytes, std::string& text) {
    constexpr char kDelete = 127;
    text += '"';
    for (const char letter : bytes) {
        if (letter == '"' || letter == '\\') text += '\\';
        // The cast matters where `char` is signed: bytes from 128 up would be negative and pass
        // for control characters. They are copied unchanged, which keeps UTF-8 text intact.
        const bool isControl = static_cast<uint8_t>(letter) < ' ' || letter == kDelete;
        if (!isControl) {
            text += letter;
        } else {
            constexpr char digits[] = "01234567";
            // Always three digits, so that a digit following in the text can't be taken for part
            // of the code. Byte 127 gives 1, 7 and 7, hence "\177".
            text += {'\\', digits[letter >> 6], digits[letter >> 3 & 7], digits[letter & 7]};
        }
    }
    text += '"';
}

/// Appends a value: strings in quotes, and numbers in decimal. An optional value must not be null.
template <FieldKind kind>
void PrintValue(const Value<kind>& value, std::string& text) {
    if constexpr (kind == FieldKind::String) {
        Quote(value, text);
    } else if constexpr (kind == FieldKind::OptionalString || kind == FieldKind::Bytes) {
        Quote(*value, text);
    } else if constexpr (kind == FieldKind::Bool) {
        text += value ? "true" : "false";
    } else {
        char digits[32];
        text.append(digits, std::to_chars(digits, std::end(digits), value).ptr);
    }
}

// Declared early because `PrintRecord` and `PrintFields` call each other.
void PrintFields(const MessageType& type, const void* message, std::string& text);

// A record "pos" whose field x is 1 becomes "pos {x: 1} ". The inner call removes its own last
// space, so none is left before the brace.
void PrintRecord(const Field& field, const void* record, std::string& text) {
    text.append(field.name).append(" {");
    PrintFields(*field.record, record, text);
    text += "} ";
}

/// Appends the field as "name: value " or "name {fields} ", once for each value. Appends nothing for a field that isn't
/// written either when the message is encoded.
template <FieldKind kind, bool repeated>
void PrintField(const Field& field, const void* message, std::string& text) {
    const auto print = [&](const auto& value) {
        text.append(field.name).append(": ");
        PrintValue<kind>(value, text);
        text += ' ';
    };
    if constexpr (kind == FieldKind::Record && repeated) {
        const auto& list = MemberOf<kind, repeated>(field, message);
        for (size_t i = 0; i < list.size(); ++i) PrintRecord(field, list.Records()[i], text);
    } else if constexpr (kind == FieldKind::Record) {
        if (const void* record = FindRecord(field, message)) PrintRecord(field, record, text);
    } else if constexpr (repeated) {
        for (const auto& value : MemberOf<kind, repeated>(field, message)) print(value);
    } else {
        // What counts as unset depends on the kind: null for optional strings and bytes, empty for
        // strings, and the default for the rest unless the field is always written. An optional
        // string that is present but empty is therefore printed as "".
        const auto& value = MemberOf<kind, repeated>(field, message);
        if constexpr (kind == FieldKind::OptionalString || kind == FieldKind::Bytes) {
            if (value) print(value);
        } else if constexpr (kind == FieldKind::String) {
            if (!value.empty()) print(value);
        } else if (value != static_cast<Value<kind>>(field.defaultValue) || field.alwaysWritten) {
            print(value);
        }
    }
}

/// Appends all fields of a message, separated by spaces. Bytes that its type doesn't know come last.
void PrintFields(const MessageType& type, const void* message, std::string& text) {
    // Remembers where this message begins. If it prints nothing, the last character belongs to the
    // caller, such as the opening brace of a record, and must not be removed.
    const size_t start = text.size();
    for (const Field& field : type.fields) {
        CallWithKind(field, [&]<FieldKind kind, bool repeated>() { PrintField<kind, repeated>(field, message, text); });
    }
    const auto& unknown = As<UnknownFields>(message, type.unknownOffset);
    if (!unknown.Empty()) {
        text += "extensionObject: ";
        Quote(unknown.Bytes(), text);
        text += ' ';
    }
    // Remove the space after the last field.
    if (text.size() > start) text.pop_back();
}

}  // namespace

// Appends to what the buffer already holds, since `Open` starts at its current size. Only the
// cursor that `write` returns may be passed to `Close`, because growing moves the bytes to new
// memory.
void Encode(const MessageType& type, const void* message, ByteBuffer& buffer) {
    buffer.Close(type.write(type, message, buffer.Open(), buffer));
}

// Empty input is valid and leaves the message untouched. The message isn't cleared first, nor
// restored when reading fails. The error names both the type where reading stopped and the type
// requested.
void Decode(const MessageType& type, std::string_view bytes, void* message) {
    if (bytes.empty()) return;
    const auto* start = reinterpret_cast<const uint8_t*>(bytes.data());
    ReadError error;
    if (type.read(type, message, start, start + bytes.size(), error)) return;
    throw Error(Format("{0} can't be decoded: {1} ({2} bytes of {3})", error.type->name, error.reason, bytes.size(),
                       type.name));
}

// Both messages must be of the given type, as members are found by their offsets. Unknown fields
// are compared as raw bytes, so their order matters.
bool Equal(const MessageType& type, const void* a, const void* b) {
    for (const Field& field : type.fields) {
        const bool isSame = CallWithKind(
            field, [&]<FieldKind kind, bool repeated>() { return SameField<kind, repeated>(field, a, b); });
        if (!isSame) return false;
    }
    return As<UnknownFields>(a, type.unknownOffset).Bytes() == As<UnknownFields>(b, type.unknownOffset).Bytes();
}

// The outermost message gets no braces, and one with nothing to print gives an empty string.
std::string ToText(const MessageType& type, const void* message) {
    std::string text;
    PrintFields(type, message, text);
    return text;
}

}  // namespace Quillory
