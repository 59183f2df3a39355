#include "protocol/codec/MessageCodec.h"

namespace Quillory {

namespace {

/// Maximum nesting depth of groups; deeper ones are rejected. The schema doesn't use groups.
constexpr int MaxGroupDepth = 32;

// A tag comes before each field. It consists of the field's number and, in the lowest three bits, its wire type.

uint64_t TagNumber(uint64_t tag) {
    return tag >> 3;
}
WireType TagWireType(uint64_t tag) {
    return static_cast<WireType>(tag & 7);
}

/// Returns the position `size` bytes after `at`. Fails if it is beyond the end.
const uint8_t* Advance(const uint8_t* at, const uint8_t* end, size_t size, ReadError& error) {
    return static_cast<size_t>(end - at) < size ? error.Fail("the data ends inside a value") : at + size;
}

const uint8_t* SkipValue(const uint8_t* at, const uint8_t* end, uint64_t tag, ReadError& error, int depth = 0);

/// Skips the fields of a group, which ends with a tag of its own. Returns the position after this tag, and stores the
/// position before it in `bodyEnd`. `number` is the number of the group's field.
const uint8_t* SkipGroup(const uint8_t* at, const uint8_t* end, uint64_t number, const uint8_t*& bodyEnd,
                         ReadError& error, int depth) {
    if (depth > MaxGroupDepth) return error.Fail("groups are nested too deeply");
    while (at) {
        bodyEnd = at;
        uint64_t tag;
        at = ReadVarint(at, end, tag, error);
        if (!at) break;
        if (TagWireType(tag) == WireType::GroupEnd) {
            return TagNumber(tag) == number ? at : error.Fail("a group ends that was never started");
        }
        at = SkipValue(at, end, tag, error, depth);
    }
    return nullptr;
}

/// Returns the position after the value that follows a tag. `depth` is the number of groups around it.
const uint8_t* SkipValue(const uint8_t* at, const uint8_t* end, uint64_t tag, ReadError& error, int depth) {
    if (TagNumber(tag) == 0 || tag > UINT32_MAX) return error.Fail("a field number is out of range");
    uint64_t ignored;
    const uint8_t* bodyEnd;
    switch (TagWireType(tag)) {
        case WireType::Varint: return ReadVarint(at, end, ignored, error);
        case WireType::Fixed64: return Advance(at, end, 8, error);
        case WireType::Fixed32: return Advance(at, end, 4, error);
        case WireType::Length: return ReadLength(at, end, bodyEnd, error) ? bodyEnd : nullptr;
        case WireType::GroupStart: return SkipGroup(at, end, TagNumber(tag), bodyEnd, error, depth + 1);
        default: return error.Fail("a field has an unknown wire type");
    }
}

/// Stores a number that wasn't encoded with the field's usual wire type.
template <FieldKind kind, bool repeated>
void StoreNumber(const Field& field, void* message, Value<kind> value) {
    if constexpr (repeated) {
        MemberOf<kind, repeated>(field, message).push_back(value);
    } else {
        MemberOf<kind, repeated>(field, message) = value;
    }
}

/// Reads a number that was encoded with a fixed size instead of the usual varint, or as a double instead of a float.
template <FieldKind kind, bool repeated>
const uint8_t* ReadFixed(const Field& field, void* message, const uint8_t* at, const uint8_t* end, WireType wire,
                         ReadError& error) {
    const size_t size = wire == WireType::Fixed32 ? 4 : 8;
    if (!Advance(at, end, size, error)) return nullptr;
    if constexpr (kind == FieldKind::Float) {
        // This is a double: a float of four bytes isn't unusual, so `ReadUnusual` has passed it to `ReadField`.
        double wide;
        std::memcpy(&wide, at, sizeof wide);
        if (std::isfinite(wide) && std::abs(wide) > std::numeric_limits<float>::max()) {
            return error.Fail("a number is too large for a float");
        }
        StoreNumber<kind, repeated>(field, message, static_cast<float>(wide));
    } else {
        int64_t bits = 0;
        std::memcpy(&bits, at, size);
        constexpr bool isSigned = std::is_signed_v<Value<kind>>;
        // Copy the sign of a 32-bit number to the upper half.
        if (size == 4 && isSigned) bits = static_cast<int32_t>(bits);
        if (kind == FieldKind::Bool && bits != 0 && bits != 1) return error.Fail("a bool is neither 0 nor 1");
        StoreNumber<kind, repeated>(field, message, static_cast<Value<kind>>(bits));
    }
    return at + size;
}

/// Reads several numbers that follow a single tag.
template <FieldKind kind>
const uint8_t* ReadPacked(const Field& field, void* message, const uint8_t* at, const uint8_t* end, ReadError& error) {
    const uint8_t* bodyEnd;
    at = ReadLength(at, end, bodyEnd, error);
    while (at && at != bodyEnd) {
        Value<kind> value;
        at = ReadNumber<kind>(at, bodyEnd, value, error);
        if (at) StoreNumber<kind, true>(field, message, value);
    }
    return at;
}

/// Reads a field that is known, but out of order or encoded in an unusual way.
template <FieldKind kind, bool repeated>
const uint8_t* ReadUnusual(const Field& field, void* message, const uint8_t* at, const uint8_t* end, WireType wire,
                           ReadError& error) {
    if (wire == WireTypeOf(kind)) return ReadField<kind, repeated>(field, message, at, end, error);
    if constexpr (IsNumber(kind)) {
        if (repeated && wire == WireType::Length) return ReadPacked<kind>(field, message, at, end, error);
        if (wire == WireType::Fixed64 || wire == WireType::Fixed32) {
            return ReadFixed<kind, repeated>(field, message, at, end, wire, error);
        }
    } else if (kind == FieldKind::Record && wire == WireType::GroupStart) {
        // A nested message that is encoded as a group. Find its end first.
        const uint8_t* bodyEnd;
        const uint8_t* after = SkipGroup(at, end, field.number, bodyEnd, error, /*depth=*/1);
        if (!after || !field.record->read(*field.record, AddRecord(field, message), at, bodyEnd, error)) {
            return nullptr;
        }
        return after;
    }
    return error.Fail("a wire type doesn't match its field");
}

}  // namespace

const uint8_t* ReadLongVarint(const uint8_t* at, const uint8_t* end, uint64_t& value, ReadError& error) {
    // Each byte contains seven bits of the number, starting with the lowest. The highest bit says whether more follow.
    uint64_t bits = 0;
    for (int shift = 0; shift < 70; shift += 7) {
        if (at == end) return error.Fail("the data ends inside a number");
        const uint64_t byte = *at++;
        bits |= (byte & 127) << shift;
        const bool isLast = byte < 128;
        if (isLast) {
            value = bits;
            return at;
        }
    }
    return error.Fail("a number has more than ten bytes");
}

uint8_t* WidenLength(size_t lengthAt, uint8_t* out, ByteBuffer& buffer) {
    const size_t length = out - buffer.Data() - lengthAt - 1;
    uint8_t bytes[10];
    const size_t size = PutVarint(bytes, length) - bytes;
    out = buffer.Ensure(out);
    uint8_t* target = buffer.Data() + lengthAt;
    std::memmove(target + size, target + 1, length);
    std::memcpy(target, bytes, size);
    return out + size - 1;
}

const uint8_t* ReadUnexpectedField(const MessageType& type, void* message, const uint8_t* at, const uint8_t* end,
                                   ReadError& error) {
    const uint8_t* start = at;
    uint64_t tag;
    at = ReadVarint(at, end, tag, error);
    if (!at) return nullptr;
    if (const Field* field = type.Find(TagNumber(tag))) {
        return CallWithKind(*field, [&]<FieldKind kind, bool repeated>() {
            return ReadUnusual<kind, repeated>(*field, message, at, end, TagWireType(tag), error);
        });
    }

    // The message's type doesn't know this field. Keep its bytes, so that they can be written again.
    at = SkipValue(at, end, tag, error);
    if (!at) return nullptr;
    const auto* bytes = reinterpret_cast<const char*>(start);
    As<UnknownFields>(message, type.unknownOffset).Append({bytes, static_cast<size_t>(at - start)});
    return at;
}

void LoopedCodec::Reset(const MessageType& type, void* message) {
    for (const Field& field : type.fields) {
        CallWithKind(field, [&]<FieldKind kind, bool repeated>() { ResetField<kind, repeated>(field, message); });
    }
    As<UnknownFields>(message, type.unknownOffset).Clear();
}

uint8_t* LoopedCodec::Write(const MessageType& type, const void* message, uint8_t* out, ByteBuffer& buffer) {
    out = buffer.Ensure(out);
    for (const Field& field : type.fields) {
        out = CallWithKind(field, [&]<FieldKind kind, bool repeated>() {
            return WriteField<kind, repeated>(field, message, out, buffer);
        });
    }
    return WriteUnknown(type, message, out, buffer);
}

const uint8_t* LoopedCodec::Read(const MessageType& type, void* message, const uint8_t* at, const uint8_t* end,
                                 ReadError& error) {
    // Fields usually arrive in the order of `type.fields`. `expected` is the index of the next one, or of the last one,
    // because a field may repeat.
    size_t expected = 0;
    // A field has at least two bytes: its tag and its value. `NextTag` reads two bytes, because a tag may be that long.
    while (end - at >= 2) {
        const uint32_t next = NextTag(at);
        while (expected < type.fields.size() && !Matches(type.fields[expected], next)) ++expected;
        if (expected == type.fields.size()) {
            // This field is unknown, out of order or encoded in an unusual way. Any field can follow it.
            at = ReadUnexpectedField(type, message, at, end, error);
            expected = 0;
        } else {
            const Field& field = type.fields[expected];
            at = CallWithKind(field, [&]<FieldKind kind, bool repeated>() {
                return ReadField<kind, repeated>(field, message, at + field.tagSize, end, error);
            });
        }
        if (!at) return error.In(type);
    }
    if (at != end) error.Fail("the data ends inside a field");
    return at == end ? at : error.In(type);
}

}  // namespace Quillory
