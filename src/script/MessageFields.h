#pragma once

#include "core/lua/binding/ScriptExport.h"
#include "protocol/codec/MessageType.h"

namespace Quillory {

/// Pushes the value of a message field onto the script stack, in the form that `pb.decode` returns. Pushes nil for a
/// missing optional field.
void PushField(const Field& field, const void* message, ScriptStack stack);

/// Lets scripts read every field of a message.
template <MessageClass T>
void ExportFields(ScriptClassExports<T>& exports) {
    // One getter for all fields: its target is the `Field`, and its only parameter the message. It pushes one result.
    constexpr auto read = [](ScriptStack stack, const void* field) {
        const T& message = ScriptParameter<const T&>::Read(stack, 1);
        PushField(*static_cast<const Field*>(field), &message, stack);
        return 1;
    };
    // `fits` is only used to choose between overloads, which a getter doesn't have.
    static constexpr ScriptSignature kRead{.call = read, .fits = nullptr, .count = 1};
    for (const Field& field : T::Schema.fields) exports.Property(field.name, ScriptCallable{&kRead, &field});
}

}  // namespace Quillory
