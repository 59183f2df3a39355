#include "core/lua/binding/ScriptValue.h"

#include "core/lua/binding/ScriptState.h"

namespace Quillory {

void ScriptValue::Push(ScriptStack stack) const {
    std::visit(
        [&]<class T>(const T& value) {
            if constexpr (std::is_same_v<T, std::monostate>) {
                stack.PushNil();
            } else if constexpr (std::is_same_v<T, Reference>) {
                // Nil if the script state that owns the value has ended.
                if (value->Alive()) value->Push(stack);
                else stack.PushNil();
            } else if constexpr (std::is_same_v<T, Pusher>) {
                value(stack);
            } else {
                ScriptType<T>::Push(stack, value);
            }
        },
        mValue);
}

ScriptValue ScriptValue::Read(ScriptStack stack, int position) {
    using Type = ScriptStack::Type;
    ScriptValue value;
    switch (stack.TypeOf(position)) {
        case Type::Bool: value.mValue = ScriptType<bool>::Read(stack, position); break;
        case Type::Number: value.mValue = ScriptType<double>::Read(stack, position); break;
        case Type::String: value.mValue = ScriptType<std::string>::Read(stack, position); break;
        case Type::Object: value.mValue = ScriptType<ScriptObject>::Read(stack, position); break;
        case Type::Table:
        case Type::Function:
        case Type::Routine: value.mValue = ScriptReference::Read(stack, position); break;
        default: break;
    }
    return value;
}

// A list becomes several arguments, any other value a single one.
ScriptArguments ScriptType<ScriptArguments>::Read(ScriptStack stack, int position) {
    if (stack.IsNil(position)) return {};
    // Native containers count as tables, too.
    const bool isTable = ScriptTables::MapFits(stack, position) == Fit::Exact;
    if (isTable) {
        ScriptValues items = ScriptType<ScriptValues>::Read(stack, position);
        // A table that has fields but no items is not a list, but a single argument.
        const bool isList = !items.empty() || ScriptTables::IsEmpty(stack, position);
        if (isList) return {std::move(items)};
    }
    return {{ScriptValue::Read(stack, position)}};
}

void ScriptValue::ReadFromStack(const Delegate<void(ScriptStack)>& read) const {
    ScriptState* state = ScriptState::Current();
    if (!state) throw Error("the value can't be converted without a script state");
    const ScriptStack stack = state->Stack();
    // Room for the value, and for what `read` pushes while it converts the value.
    constexpr int kRoom = 8;
    stack.Reserve(kRoom);
    // Pops the value at the end, even if `read` throws.
    struct Restorer {
        ScriptStack stack;
        int count;
        ~Restorer() { stack.SetCount(count); }
    } const restorer{.stack = stack, .count = stack.Count()};
    Push(stack);
    read(stack);
}

}  // namespace Quillory
