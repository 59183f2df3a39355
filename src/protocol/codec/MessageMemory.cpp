#include "protocol/codec/Values.h"

namespace Quillory {

// A message is a struct, but its type isn't known here. These functions do for each of its members what the struct's
// own constructor, destructor and assignment would do.

namespace {

/// Constructs the members of a message in uninitialised memory, and sets them to their default values.
void Construct(const MessageType& type, void* message) {
    for (const Field& field : type.fields) {
        CallWithKind(field, [&]<FieldKind kind, bool repeated>() {
            auto& member = MemberOf<kind, repeated>(field, message);
            std::construct_at(&member);
            // For a single nested message, `member` is only the bool that says whether the field has a value. The
            // message follows it, and exists even if the field is empty.
            if constexpr (kind == FieldKind::Record && !repeated)
                Construct(*field.record, RecordMemory(field, message));
            if constexpr (IsNumber(kind) && !repeated) member = static_cast<Value<kind>>(field.defaultValue);
        });
    }
    new (&As<UnknownFields>(message, type.unknownOffset)) UnknownFields();
}

/// Destroys the members of a message. Doesn't release the memory of the message itself.
void Destruct(const MessageType& type, void* message) {
    for (const Field& field : type.fields) {
        CallWithKind(field, [&]<FieldKind kind, bool repeated>() {
            auto& member = MemberOf<kind, repeated>(field, message);
            // Messages in a list have memory of their own, which `RecordListBase` doesn't release by itself.
            if constexpr (kind == FieldKind::Record && repeated) member.Destroy(*field.record);
            // For a single nested message, `member` is only the bool before it.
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
        CallWithKind(field, [&]<FieldKind kind, bool repeated>() {
            const auto& source = MemberOf<kind, repeated>(field, from);
            auto& target = MemberOf<kind, repeated>(field, to);
            if constexpr (kind == FieldKind::Record && repeated) {
                target.Assign(*field.record, source);
            } else if constexpr (kind == FieldKind::Record) {
                // Copy whether the field has a value, and then the value. If it has none, its memory keeps the old
                // content, and is reset before the next use.
                target = source;
                const void* record = FindRecord(field, from);
                if (record) CopyMessage(*field.record, record, RecordMemory(field, to));
            } else {
                target = source;
            }
        });
    }
    As<UnknownFields>(to, type.unknownOffset) = As<UnknownFields>(from, type.unknownOffset);
}

void ResetMessage(const MessageType& type, void* message) {
    type.reset(type, message);
}

}  // namespace Quillory
