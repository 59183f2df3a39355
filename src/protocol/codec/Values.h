#pragma once

#include "protocol/codec/MessageType.h"

namespace Quillory {

template <FieldKind kind>
struct ValueOf;
// clang-format off
template <> struct ValueOf<FieldKind::Int32> { using Type = int32_t; };
template <> struct ValueOf<FieldKind::Int64> { using Type = int64_t; };
template <> struct ValueOf<FieldKind::UInt32> { using Type = uint32_t; };
template <> struct ValueOf<FieldKind::UInt64> { using Type = uint64_t; };
template <> struct ValueOf<FieldKind::SInt32> { using Type = int32_t; };
template <> struct ValueOf<FieldKind::SInt64> { using Type = int64_t; };
template <> struct ValueOf<FieldKind::Float> { using Type = float; };
template <> struct ValueOf<FieldKind::Bool> { using Type = bool; };
template <> struct ValueOf<FieldKind::String> { using Type = std::string; };
template <> struct ValueOf<FieldKind::OptionalString> { using Type = Optional<std::string>; };
template <> struct ValueOf<FieldKind::Bytes> { using Type = Optional<std::string>; };
// clang-format on

/// C++ type of a field of this kind, if it isn't repeated.
template <FieldKind kind>
using Value = typename ValueOf<kind>::Type;

/// Returns the struct member at `offset` bytes from the start of the message, which must be of type T.
template <class T>
T& As(void* message, size_t offset) {
    return *reinterpret_cast<T*>(static_cast<uint8_t*>(message) + offset);
}
template <class T>
const T& As(const void* message, size_t offset) {
    return *reinterpret_cast<const T*>(static_cast<const uint8_t*>(message) + offset);
}

/// C++ type of the struct member that stores a field, see `MemberOf`.
template <FieldKind kind, bool repeated>
struct MemberTypeOf {
    using Type = std::conditional_t<repeated, std::vector<Value<kind>>, Value<kind>>;
};
template <>
struct MemberTypeOf<FieldKind::Record, true> {
    using Type = RecordListBase;
};
template <>
struct MemberTypeOf<FieldKind::Record, false> {
    using Type = bool;
};
template <FieldKind kind, bool repeated>
using MemberType = typename MemberTypeOf<kind, repeated>::Type;

/// A message is a struct with one member for each field. Returns the member that stores this field: a value such as an
/// `int32_t`, or a list. `kind` and `repeated` must be those of the field. For a single nested message, use
/// `FindRecord`, `RecordPresence` and `RecordMemory` instead.
template <FieldKind kind, bool repeated>
MemberType<kind, repeated>& MemberOf(const Field& field, void* message) {
    return As<MemberType<kind, repeated>>(message, field.offset);
}
template <FieldKind kind, bool repeated>
const MemberType<kind, repeated>& MemberOf(const Field& field, const void* message) {
    return As<MemberType<kind, repeated>>(message, field.offset);
}

// A single nested message is stored in an `Optional`: first a bool, which says whether the field has a value, then the
// message itself, `OptionalValue` bytes after it.

/// Returns whether an optional field has a nested message. Can be assigned.
inline bool& RecordPresence(const Field& field, void* message) {
    return As<bool>(message, field.offset);
}
/// Returns the memory for the nested message in an optional field, even if the field is empty.
inline void* RecordMemory(const Field& field, void* message) {
    return &As<char>(message, field.offset + OptionalValue);
}
/// Returns the nested message in an optional field. Null if the field is empty.
inline const void* FindRecord(const Field& field, const void* message) {
    return As<bool>(message, field.offset) ? &As<char>(message, field.offset + OptionalValue) : nullptr;
}

/// Calls the function with the field's `kind` and `repeated` as template arguments, and returns its result. Example:
/// `CallWithKind(field, [&]<FieldKind kind, bool repeated>() { Print<kind, repeated>(field); })`
template <class Function>
decltype(auto) CallWithKind(const Field& field, Function&& function) {
    // A lambda with template arguments has to be called as `operator()`.
    const auto call = [&]<FieldKind kind>() -> decltype(auto) {
        // The schema has no lists of these kinds.
        if constexpr (kind != FieldKind::OptionalString && kind != FieldKind::Bytes) {
            if (field.repeated) return function.template operator()<kind, /*repeated=*/true>();
        }
        return function.template operator()<kind, /*repeated=*/false>();
    };
    switch (field.kind) {
        case FieldKind::Int32: return call.template operator()<FieldKind::Int32>();
        case FieldKind::Int64: return call.template operator()<FieldKind::Int64>();
        case FieldKind::UInt32: return call.template operator()<FieldKind::UInt32>();
        case FieldKind::UInt64: return call.template operator()<FieldKind::UInt64>();
        case FieldKind::SInt32: return call.template operator()<FieldKind::SInt32>();
        case FieldKind::SInt64: return call.template operator()<FieldKind::SInt64>();
        case FieldKind::Float: return call.template operator()<FieldKind::Float>();
        case FieldKind::Bool: return call.template operator()<FieldKind::Bool>();
        case FieldKind::String: return call.template operator()<FieldKind::String>();
        case FieldKind::OptionalString: return call.template operator()<FieldKind::OptionalString>();
        case FieldKind::Bytes: return call.template operator()<FieldKind::Bytes>();
        case FieldKind::Record: break;
    }
    return call.template operator()<FieldKind::Record>();
}

}  // namespace Quillory
