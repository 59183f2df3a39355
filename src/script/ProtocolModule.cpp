#include "core/lua/binding/ScriptClass.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/lua/binding/ScriptModule.h"
#include "core/lua/binding/ScriptState.h"
#include "protocol/codec/Codec.h"
#include "protocol/codec/ReadFields.h"
#include "protocol/messages/Common.h"
#include "protocol/pool/ProtoFactory.h"
#include "protocol/types/MessageLibrary.h"
#include "script/MessageFields.h"

// The Lua module "pb", which converts message bodies to tables and back. Table fields have the same names as in the
// schema.

namespace Quillory {

namespace {

void ReadMessage(const MessageType& type, void* message, ScriptStack stack, int table);
void PushMessage(const MessageType& type, const void* message, ScriptStack stack);

/// Reads a nested message from the top of the stack. Adds it to the field's list or, if the field isn't repeated,
/// stores it in the field.
void ReadRecord(const Field& field, void* message, ScriptStack stack) {
    // `ReadMessage` pushes more values, so pass the table's index from the bottom of the stack instead of -1.
    const int table = stack.Count();
    ReadMessage(*field.record, AddRecord(field, message), stack, table);
}

/// Reads a field's value from the top of the stack into the message. `kind` and `repeated` are those of the field.
template <FieldKind kind, bool repeated>
void ReadValue(const Field& field, void* message, ScriptStack stack) {
    if constexpr (kind == FieldKind::Record && repeated) {
        if (stack.TypeOf(-1) != ScriptStack::Type::Table) ThrowWrongType(stack, -1, "table");
        const int count = stack.Length(-1);
        for (int i = 1; i <= count; ++i) {
            stack.GetItem(-1, i);
            ReadRecord(field, message, stack);
            stack.Pop();
        }
    } else if constexpr (kind == FieldKind::Record) {
        ReadRecord(field, message, stack);
    } else if constexpr (kind == FieldKind::OptionalString || kind == FieldKind::Bytes) {
        // `Make` returns the string in the `Optional`, and creates it if necessary.
        MemberOf<kind, repeated>(field, message).Make() = ScriptType<std::string>::Read(stack, -1);
    } else {
        MemberOf<kind, repeated>(field, message) = ScriptType<MemberType<kind, repeated>>::Read(stack, -1);
    }
}

/// `ClientInfo` is the only message that scripts may pass as an object instead of a table. If the value is such an
/// object, copies it into the message and returns true.
bool CopyClientInfo(const MessageType& type, void* message, ScriptStack stack, int position) {
    using PbProtocol::ClientInfo;
    const ScriptObject* object = &type == &ClientInfo::Schema ? ObjectAt(stack, position) : nullptr;
    const auto* info = object ? object->Get<const ClientInfo>() : nullptr;
    if (info) *static_cast<ClientInfo*>(message) = *info;
    return info;
}

/// Reads a message from the table at the stack index `table`, counted from the bottom of the stack. Each key of the
/// table must be the name of a field.
void ReadMessage(const MessageType& type, void* message, ScriptStack stack, int table) {
    // Scripts may pass a `ClientInfo` as an object instead of a table.
    const bool isCopied = CopyClientInfo(type, message, stack, table);
    if (isCopied) return;
    // The value is on top of the stack. With -1 instead of `table`, the error doesn't call it an argument.
    if (stack.TypeOf(table) != ScriptStack::Type::Table) ThrowWrongType(stack, -1, "table");

    // Limit the nesting, because a table may contain itself. Each nested record is a few positions higher on the stack.
    constexpr int kMaxStackIndex = 200;
    if (table > kMaxStackIndex) throw Error("records are nested too deeply");
    stack.Reserve(8);

    // `NextPair` replaces the key on top of the stack (nil for the first pair) with the next key and its value.
    stack.PushNil();
    while (stack.NextPair(table)) {
        std::string_view name;
        if (stack.TypeOf(-2) == ScriptStack::Type::String) stack.String(-2, name);
        const Field* field = type.Find(name);
        if (!field) throw Error(Format("{0} has no field \"{1}\"", type.name, name));

        try {
            CallWithKind(*field,
                         [&]<FieldKind kind, bool repeated>() { ReadValue<kind, repeated>(*field, message, stack); });
        } catch (const Error& error) {
            throw Error(Format("{0}.{1}: {2}", type.name, field->name, error.what()));
        }
        stack.Pop();  // The value. `NextPair` needs the key.
    }
}

/// Pushes a field's value, or nil for a missing optional field. `kind` and `repeated` are those of the field.
template <FieldKind kind, bool repeated>
void PushValue(const Field& field, const void* message, ScriptStack stack) {
    if constexpr (kind == FieldKind::Record && repeated) {
        const auto& list = MemberOf<kind, repeated>(field, message);
        stack.NewTable(static_cast<int>(list.size()), 0);
        for (size_t i = 0; i < list.size(); ++i) {
            PushMessage(*field.record, list.Records()[i], stack);
            stack.SetItem(-2, static_cast<int>(i) + 1);
        }
    } else if constexpr (kind == FieldKind::Record) {
        if (const void* record = FindRecord(field, message)) PushMessage(*field.record, record, stack);
        else stack.PushNil();
    } else if constexpr (kind == FieldKind::OptionalString || kind == FieldKind::Bytes) {
        const std::string* text = MemberOf<kind, repeated>(field, message).Get();
        if (text) stack.PushString(*text);
        else stack.PushNil();
    } else {
        ScriptType<MemberType<kind, repeated>>::Push(stack, MemberOf<kind, repeated>(field, message));
    }
}

void PushMessage(const MessageType& type, const void* message, ScriptStack stack) {
    stack.Reserve(8);
    stack.NewTable(0, static_cast<int>(type.fields.size()));
    for (const Field& field : type.fields) {
        PushField(field, message, stack);
        stack.SetField(-2, field.name);
    }
}

/// Returns the message type whose name is the script's first argument.
const MessageType& TypeArgument(ScriptStack stack) {
    const std::string name = ScriptType<std::string>::Read(stack, 1);
    const MessageType* type = MessageLibrary::FindMessage(name);
    if (!type) throw Error("there is no message " + name);
    return *type;
}

/// `pb.encode(name, table)` returns the message's bytes.
int Encode(ScriptStack stack) {
    const MessageType& type = TypeArgument(stack);
    const AnyMessage message = ProtoFactory::Get(type);
    ReadMessage(type, message.Get(), stack, /*table=*/2);
    ByteBuffer bytes;
    Encode(type, message.Get(), bytes);
    stack.PushString(bytes.View());
    return 1;
}

/// `pb.decode(name, bytes)` returns the message as a table.
int Decode(ScriptStack stack) {
    const MessageType& type = TypeArgument(stack);
    const AnyMessage message = ProtoFactory::Get(type);
    Decode(type, ScriptType<std::string_view>::Read(stack, 2), message.Get());
    PushMessage(type, message.Get(), stack);
    return 1;
}

}  // namespace

void PushField(const Field& field, const void* message, ScriptStack stack) {
    CallWithKind(field, [&]<FieldKind kind, bool repeated>() { PushValue<kind, repeated>(field, message, stack); });
}

SCRIPT_TABLE(pb) {
    exports.RawFunction("encode", &Encode);
    exports.RawFunction("decode", &Decode);
}

}  // namespace Quillory

extern "C" int luaopen_pb(lua_State* lua) {
    using namespace Quillory;
    ScriptState::Of(lua).PushTable(ScriptStack(lua), ScriptClasses::Get().FindOrAdd("pb", nullptr));
    return 1;
}

static const Quillory::ScriptModule kProtocolModule("pb", &luaopen_pb);
