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

template <class T>
T& As(void* message, size_t offset) {
    return *reinterpret_cast<T*>(static_cast<uint8_t*>(message) + offset);
}
template <class T>
const T& As(const void* message, size_t offset) {
    return *reinterpret_cast<const T*>(static_cast<const uint8_t*>(message) + offset);
}

/// Returns the memory for the nested message in an optional field, even if the field is empty.
inline void* RecordMemory(const Field& field, void* message) {
    return &As<char>(message, field.offset + OptionalValue);
}
/// Returns the nested message in an optional field. Null if the field is empty.
inline const void* FindRecord(const Field& field, const void* message) {
    return As<bool>(message, field.offset) ? &As<char>(message, field.offset + OptionalValue) : nullptr;
}

/// Calls the function with the field's `kind` and `repeated` as template arguments.
template <class Function>
decltype(auto) Dispatch(const Field& field, Function&& function) {
    const auto call = [&]<FieldKind kind>() -> decltype(auto) {
        if constexpr (kind != FieldKind::OptionalString && kind != FieldKind::Bytes) {
            if (field.repeated) return function.template operator()<kind, true>();
        }
        return function.template operator()<kind, false>();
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
        default: return call.template operator()<FieldKind::Record>();
    }
}

}  // namespace Quillory
