#include "protocol/codec/Values.h"

namespace Quillory {

namespace {

/// C++ type of the struct member that stores a field. A single nested message is stored in an `Optional`. In this case,
/// `Type` is the type of the first member of the `Optional`: the flag that says whether the message exists.
template <FieldKind kind, bool repeated>
struct MemberOf {
    using Type = std::conditional_t<repeated, std::vector<Value<kind>>, Value<kind>>;
};
template <>
struct MemberOf<FieldKind::Record, true> {
    using Type = RecordListBase;
};
template <>
struct MemberOf<FieldKind::Record, false> {
    using Type = bool;
};
template <FieldKind kind, bool repeated>
using Member = typename MemberOf<kind, repeated>::Type;

void Construct(const MessageType& type, void* message) {
    for (const Field& field : type.fields) {
        Dispatch(field, [&]<FieldKind kind, bool repeated>() {
            auto& member = As<Member<kind, repeated>>(message, field.offset);
            new (&member) Member<kind, repeated>();
            if constexpr (kind == FieldKind::Record && !repeated)
                Construct(*field.record, RecordMemory(field, message));
            if constexpr (kind < FieldKind::String && !repeated) member = static_cast<Value<kind>>(field.defaultValue);
        });
    }
    new (&As<UnknownFields>(message, type.unknownOffset)) UnknownFields();
}

void Destruct(const MessageType& type, void* message) {
    for (const Field& field : type.fields) {
        Dispatch(field, [&]<FieldKind kind, bool repeated>() {
            auto& member = As<Member<kind, repeated>>(message, field.offset);
            if constexpr (kind == FieldKind::Record && repeated) member.Destroy(*field.record);
            if constexpr (kind == FieldKind::Record && !repeated) Destruct(*field.record, RecordMemory(field, message));
            std::destroy_at(&member);
        });
    }
    std::destroy_at(&As<UnknownFields>(message, type.unknownOffset));
}

}  // namespace

void* CreateMessage(const MessageType& type) {
    void* message = operator new(type.size);
    Construct(type, message);
    return message;
}

void DestroyMessage(const MessageType& type, void* message) {
    if (!message) return;
    Destruct(type, message);
    operator delete(message);
}

void CopyMessage(const MessageType& type, const void* from, void* to) {
    if (from == to) return;
    for (const Field& field : type.fields) {
        Dispatch(field, [&]<FieldKind kind, bool repeated>() {
            const auto& source = As<Member<kind, repeated>>(from, field.offset);
            auto& target = As<Member<kind, repeated>>(to, field.offset);
            if constexpr (kind == FieldKind::Record && repeated) {
                target.Assign(*field.record, source);
            } else {
                target = source;
                if constexpr (kind == FieldKind::Record) {
                    const void* record = FindRecord(field, from);
                    if (record) CopyMessage(*field.record, record, RecordMemory(field, to));
                }
            }
        });
    }
    As<UnknownFields>(to, type.unknownOffset) = As<UnknownFields>(from, type.unknownOffset);
}

void ResetMessage(const MessageType& type, void* message) {
    type.reset(type, message);
}

}  // namespace Quillory
