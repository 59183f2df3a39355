#include "core/lua/binding/ScriptContainers.h"

#include "core/lua/binding/ScriptAccessor.h"
#include "core/lua/binding/ScriptClass.h"
#include "engine/base/Format.h"

namespace Quillory {

namespace {

/// Returns null if the value is not a native container.
const ScriptContainer* ContainerAt(ScriptStack stack, int position) {
    const ScriptObject* object = ObjectAt(stack, position);
    return object ? ScriptClasses::Get().Of(object->Type()).container : nullptr;
}

/// Removes all items of the table at this position.
void ClearTable(ScriptStack stack, int table) {
    stack.PushNil();  // Start the iteration.
    while (stack.NextPair(table)) {
        // Setting an item to nil is allowed during an iteration.
        stack.Pop();         // Drop the value, but keep the key: `NextPair` needs it to continue.
        stack.PushCopy(-1);  // The key.
        stack.PushNil();
        stack.SetPair(table);
    }
}

/// Copies all items of one table to another. Both are given by their positions on the stack.
void CopyItems(ScriptStack stack, int from, int to) {
    stack.PushNil();  // Start the iteration.
    while (stack.NextPair(from)) {
        stack.PushCopy(-2);  // The key.
        stack.PushCopy(-2);  // The value, which is now also the second from the top.
        stack.SetPair(to);
        stack.Pop();  // Drop the value, but keep the key for `NextPair`.
    }
}

}  // namespace

void PushAsTable(ScriptStack stack, int position) {
    // Room for the table, and for everything that the caller pushes while it reads the items.
    constexpr int kRoom = 8;
    stack.Reserve(kRoom);
    if (stack.TypeOf(position) == ScriptStack::Type::Table) return stack.PushCopy(position);
    const ScriptContainer* container = ContainerAt(stack, position);
    if (!container || !ObjectAt(stack, position)->Alive()) ThrowWrongType(stack, position, "table");
    container->push(stack, ObjectAt(stack, position)->Address());
}

void PushContainer(ScriptStack stack, const ScriptObject& object, const ScriptContainer& container) {
    ScriptClasses::Get().Of(object.Type()).container = &container;
    PushObject(stack, object);
}

std::optional<size_t> ScriptContainer::IndexOf(ScriptStack stack, size_t size) {
    const double index = ReadNumber(stack, kKey);
    const bool inside = index >= 1 && index <= static_cast<double>(size) && index == std::floor(index);
    if (!inside) return std::nullopt;
    return static_cast<size_t>(index) - 1;
}

ScriptContainer::Change ScriptContainer::CheckChange(ScriptStack stack, size_t size, bool canResize) {
    // Indices of scripts start at 1.
    const double index = ReadNumber(stack, kKey), last = static_cast<double>(size);
    const bool isNil = stack.IsNil(kValue);
    if (canResize && isNil && size > 0 && index == last) return Change::RemoveLast;
    if (IndexOf(stack, size)) return Change::Replace;
    if (canResize && !isNil && index == last + 1 && size < ScriptTables::kMaxLength) return Change::Append;
    throw Error(Format("index {0} is out of range for a list of {1}", index, size));
}

Fit ScriptTables::ListFits(ScriptStack stack, int position, Fit (*itemFits)(ScriptStack, int)) {
    if (MapFits(stack, position) == Fit::No) return Fit::No;
    if (stack.IsNil(position)) return Fit::Converts;  // Nil is read as an empty list.
    // An empty table can be a list of anything. Rate it a bit worse than a list whose first item can be converted.
    constexpr Fit kEmptyListFits = Worsen(Fit::Converts, 10);
    PushAsTable(stack, position);
    stack.GetItem(-1, 1);
    const Fit fit = stack.IsNil(-1) ? kEmptyListFits : itemFits(stack, -1);
    stack.Pop(2);  // The item and the table.
    return fit;
}

Fit ScriptTables::MapFits(ScriptStack stack, int position) {
    if (stack.IsNil(position)) return Fit::Converts;
    return stack.TypeOf(position) == ScriptStack::Type::Table || ContainerAt(stack, position) ? Fit::Exact : Fit::No;
}

bool ScriptTables::IsEmpty(ScriptStack stack, int position) {
    PushAsTable(stack, position);
    stack.PushNil();  // Start the iteration.
    const bool empty = !stack.NextPair(-2);
    // Pop the table and, if there was one, the first key and its value.
    stack.Pop(empty ? 1 : 3);
    return empty;
}

// Calls `readItem` for each item, which is then on top of the stack. Nil counts as an empty list.
void ScriptTables::ReadList(ScriptStack stack, int position, void* list, ItemReader readItem) {
    if (stack.IsNil(position)) return;
    PushAsTable(stack, position);
    const int count = stack.Length(-1);
    if (static_cast<size_t>(count) > kMaxLength) throw Error("the list is too long");
    for (int i = 1; i <= count; ++i) {
        stack.GetItem(-1, i);
        readItem(stack, list);
        stack.Pop();
    }
    stack.Pop();
}

// Calls `readItem` for each pair. The top of the stack is then: value, key. Nil counts as an empty map.
void ScriptTables::ReadMap(ScriptStack stack, int position, void* map, ItemReader readItem) {
    if (stack.IsNil(position)) return;
    PushAsTable(stack, position);
    stack.PushNil();  // Start the iteration.
    while (stack.NextPair(-2)) {
        // The top of the stack is now: key, value. Let `readItem` use a copy of the key: reading a number as a string
        // converts it in place, which would break `NextPair`.
        stack.PushCopy(-2);
        readItem(stack, map);
        stack.Pop(2);  // Drop the value and the copy, but keep the key for `NextPair`.
    }
    stack.Pop();
}

void ScriptTables::AddPair(ScriptStack stack) {
    // The top of the stack is: table, key, value.
    const bool hasKey = !stack.IsNil(-2);
    if (hasKey) stack.SetPair(-3);
    else stack.Pop(2);
}

/// Called after a native function has changed a list or map that a script passed to it. The table on top of the stack
/// has the new content.
void ScriptTables::WriteBack(ScriptStack stack, int position) {
    const int newTable = stack.Count();
    if (const ScriptContainer* container = ContainerAt(stack, position)) {
        const ScriptObject& object = *ObjectAt(stack, position);
        const bool isReadOnly = !container->assign || object.ReadOnly();
        if (isReadOnly) throw Error("the container may only be read");
        // The native function may have destroyed the container.
        if (object.Alive()) container->assign(stack, object.Address());
    } else if (stack.TypeOf(position) == ScriptStack::Type::Table) {
        ClearTable(stack, position);
        CopyItems(stack, newTable, position);
    }
    // Otherwise, the script has omitted the argument, and doesn't need the new content.
    stack.Pop();
}

void ScriptType<std::vector<uint8_t>>::Push(ScriptStack stack, const std::vector<uint8_t>& bytes) {
    stack.PushString({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::vector<uint8_t> ScriptType<std::vector<uint8_t>>::Read(ScriptStack stack, int position) {
    const std::string_view text = ScriptType<std::string_view>::Read(stack, position);
    return {text.begin(), text.end()};
}

}  // namespace Quillory
