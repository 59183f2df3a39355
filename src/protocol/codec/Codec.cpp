#include "protocol/codec/Codec.h"

#include <charconv>

#include "engine/base/Format.h"
#include "protocol/codec/MessageCodec.h"

namespace Quillory {

namespace {

template <FieldKind kind>
bool SameValue(const Value<kind>& a, const Value<kind>& b) {
    if constexpr (kind == FieldKind::OptionalString || kind == FieldKind::Bytes) {
        return bool(a) == bool(b) && (!a || *a == *b);
    } else if constexpr (kind == FieldKind::Float) {
        return a == b || (a != a && b != b);
    } else {
        return a == b;
    }
}

template <FieldKind kind, bool repeated>
bool SameField(const Field& field, const void* a, const void* b) {
    if constexpr (kind == FieldKind::Record && repeated) {
        const auto& left = As<RecordListBase>(a, field.offset);
        const auto& right = As<RecordListBase>(b, field.offset);
        if (left.size() != right.size()) return false;
        for (size_t i = 0; i < left.size(); ++i) {
            if (!Equal(*field.record, left.Records()[i], right.Records()[i])) return false;
        }
        return true;
    } else if constexpr (kind == FieldKind::Record) {
        const void* left = FindRecord(field, a);
        const void* right = FindRecord(field, b);
        return left && right ? Equal(*field.record, left, right) : left == right;
    } else if constexpr (repeated) {
        return std::ranges::equal(As<std::vector<Value<kind>>>(a, field.offset),
                                  As<std::vector<Value<kind>>>(b, field.offset), SameValue<kind>);
    } else {
        return SameValue<kind>(As<Value<kind>>(a, field.offset), As<Value<kind>>(b, field.offset));
    }
}

void Quote(std::string_view bytes, std::string& text) {
    text += '"';
    for (const char letter : bytes) {
        if (letter == '"' || letter == '\\') text += '\\';
        if (static_cast<uint8_t>(letter) >= ' ' && letter != 127) {
            text += letter;
        } else {
            constexpr char digits[] = "01234567";
            text += {'\\', '0', digits[letter >> 3 & 7], digits[letter & 7]};
        }
    }
    text += '"';
}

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

void PrintFields(const MessageType& type, const void* message, std::string& text);

void PrintRecord(const Field& field, const void* record, std::string& text) {
    text.append(field.name).append(" {");
    PrintFields(*field.record, record, text);
    text += "} ";
}

template <FieldKind kind, bool repeated>
void PrintField(const Field& field, const void* message, std::string& text) {
    const auto print = [&](const auto& value) {
        text.append(field.name).append(": ");
        PrintValue<kind>(value, text);
        text += ' ';
    };
    if constexpr (kind == FieldKind::Record && repeated) {
        const auto& list = As<RecordListBase>(message, field.offset);
        for (size_t i = 0; i < list.size(); ++i) PrintRecord(field, list.Records()[i], text);
    } else if constexpr (kind == FieldKind::Record) {
        if (const void* record = FindRecord(field, message)) PrintRecord(field, record, text);
    } else if constexpr (repeated) {
        for (const auto& value : As<std::vector<Value<kind>>>(message, field.offset)) print(value);
    } else {
        const auto& value = As<Value<kind>>(message, field.offset);
        if constexpr (kind == FieldKind::OptionalString || kind == FieldKind::Bytes) {
            if (value) print(value);
        } else if constexpr (kind == FieldKind::String) {
            if (!value.empty()) print(value);
        } else if (value != static_cast<Value<kind>>(field.defaultValue) || field.alwaysWritten) {
            print(value);
        }
    }
}

void PrintFields(const MessageType& type, const void* message, std::string& text) {
    const size_t start = text.size();
    for (const Field& field : type.fields) {
        Dispatch(field, [&]<FieldKind kind, bool repeated>() { PrintField<kind, repeated>(field, message, text); });
    }
    const auto& unknown = As<UnknownFields>(message, type.unknownOffset);
    if (!unknown.Empty()) {
        text += "extensionObject: ";
        Quote(unknown.Bytes(), text);
        text += ' ';
    }
    if (text.size() > start) text.pop_back();
}

}  // namespace

void Encode(const MessageType& type, const void* message, ByteBuffer& buffer) {
    buffer.Close(type.write(type, message, buffer.Open(), buffer));
}

void Decode(const MessageType& type, std::string_view bytes, void* message) {
    if (bytes.empty()) return;
    const auto* start = reinterpret_cast<const uint8_t*>(bytes.data());
    ReadError error;
    if (type.read(type, message, start, start + bytes.size(), error)) return;
    throw Error(Format("{0} can't be decoded: {1} ({2} bytes of {3})", error.type->name, error.reason, bytes.size(),
                       type.name));
}

bool Equal(const MessageType& type, const void* a, const void* b) {
    return std::ranges::all_of(type.fields,
                               [&](const Field& field) {
                                   return Dispatch(field, [&]<FieldKind kind, bool repeated>() {
                                       return SameField<kind, repeated>(field, a, b);
                                   });
                               }) &&
           As<UnknownFields>(a, type.unknownOffset).Bytes() == As<UnknownFields>(b, type.unknownOffset).Bytes();
}

std::string ToText(const MessageType& type, const void* message) {
    std::string text;
    PrintFields(type, message, text);
    return text;
}

}  // namespace Quillory
