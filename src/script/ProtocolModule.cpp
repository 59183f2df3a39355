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

/// Reads a field's value from the top of the stack into the message.
template <FieldKind kind, bool repeated>
void ReadValue(const Field& field, void* message, ScriptStack stack) {
    if constexpr (kind == FieldKind::Record && repeated) {
        if (stack.TypeOf(-1) != ScriptStack::Type::Table) ThrowWrongType(stack, -1, "table");
        const int count = stack.Length(-1);
        for (int i = 1; i <= count; ++i) {
            stack.GetItem(-1, i);
            ReadMessage(*field.record, AddRecord(field, message), stack, stack.Count());
            stack.Pop();
        }
    } else if constexpr (kind == FieldKind::Record) {
        ReadMessage(*field.record, AddRecord(field, message), stack, stack.Count());
    } else if constexpr (repeated) {
        using List = std::vector<Value<kind>>;
        As<List>(message, field.offset) = ScriptType<List>::Read(stack, -1);
    } else if constexpr (kind == FieldKind::OptionalString || kind == FieldKind::Bytes) {
        As<Value<kind>>(message, field.offset).Make() = ScriptType<std::string>::Read(stack, -1);
    } else {
        As<Value<kind>>(message, field.offset) = ScriptType<Value<kind>>::Read(stack, -1);
    }
}

/// Reads a `ClientInfo`, the only message that scripts may pass as an object instead of a table. Returns false if the
/// value isn't such an object.
bool ReadClientInfo(const MessageType& type, void* message, ScriptStack stack, int position) {
    using PbProtocol::ClientInfo;
    const ScriptObject* object = &type == &ClientInfo::Schema ? ObjectAt(stack, position) : nullptr;
    const auto* info = object ? object->Get<const ClientInfo>() : nullptr;
    if (info) *static_cast<ClientInfo*>(message) = *info;
    return info;
}

void ReadMessage(const MessageType& type, void* message, ScriptStack stack, int table) {
    if (ReadClientInfo(type, message, stack, table)) return;
    if (stack.TypeOf(table) != ScriptStack::Type::Table) ThrowWrongType(stack, -1, "table");
    // Limit the nesting, because a table may contain itself. Each nested record is a few positions higher on the stack.
    constexpr int kMaxStackIndex = 200;
    if (table > kMaxStackIndex) throw Error("records are nested too deeply");
    stack.Reserve(8);
    stack.PushNil();
    while (stack.NextPair(table)) {
        std::string_view name;
        if (stack.TypeOf(-2) == ScriptStack::Type::String) stack.String(-2, name);
        const Field* field = type.Find(name);
        if (!field) throw Error(Format("{0} has no field \"{1}\"", type.name, name));
        try {
            Dispatch(*field,
                     [&]<FieldKind kind, bool repeated>() { ReadValue<kind, repeated>(*field, message, stack); });
        } catch (const Error& error) {
            throw Error(Format("{0}.{1}: {2}", type.name, field->name, error.what()));
        }
        stack.Pop();
    }
}

/// Pushes a field's value, or nil for a missing optional field.
template <FieldKind kind, bool repeated>
void PushValue(const Field& field, const void* message, ScriptStack stack) {
    if constexpr (kind == FieldKind::Record && repeated) {
        const auto& list = As<RecordListBase>(message, field.offset);
        stack.NewTable(static_cast<int>(list.size()), 0);
        for (size_t i = 0; i < list.size(); ++i) {
            PushMessage(*field.record, list.Records()[i], stack);
            stack.SetItem(-2, static_cast<int>(i) + 1);
        }
    } else if constexpr (kind == FieldKind::Record) {
        if (!As<bool>(message, field.offset)) return stack.PushNil();
        PushMessage(*field.record, &As<char>(message, field.offset + OptionalValue), stack);
    } else if constexpr (repeated) {
        using List = std::vector<Value<kind>>;
        ScriptType<List>::Push(stack, As<List>(message, field.offset));
    } else if constexpr (kind == FieldKind::OptionalString || kind == FieldKind::Bytes) {
        const std::string* text = As<Value<kind>>(message, field.offset).Get();
        text ? stack.PushString(*text) : stack.PushNil();
    } else {
        ScriptType<Value<kind>>::Push(stack, As<Value<kind>>(message, field.offset));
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

const MessageType& TypeNamed(ScriptStack stack) {
    const std::string name = ScriptType<std::string>::Read(stack, 1);
    const MessageType* type = MessageLibrary::FindMessage(name);
    if (!type) throw Error("there is no message " + name);
    return *type;
}

/// `pb.encode(name, table)` returns the message's bytes.
int Encode(ScriptStack stack) {
    const MessageType& type = TypeNamed(stack);
    const AnyMessage message = ProtoFactory::Get(type);
    ReadMessage(type, message.Get(), stack, 2);
    ByteBuffer bytes;
    Encode(type, message.Get(), bytes);
    stack.PushString(bytes.View());
    return 1;
}

/// `pb.decode(name, bytes)` returns the message as a table.
int Decode(ScriptStack stack) {
    const MessageType& type = TypeNamed(stack);
    const AnyMessage message = ProtoFactory::Get(type);
    Decode(type, ScriptType<std::string_view>::Read(stack, 2), message.Get());
    PushMessage(type, message.Get(), stack);
    return 1;
}

}  // namespace

void PushField(const Field& field, const void* message, ScriptStack stack) {
    Dispatch(field, [&]<FieldKind kind, bool repeated>() { PushValue<kind, repeated>(field, message, stack); });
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
