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

}  // namespace

void PushAsTable(ScriptStack stack, int position) {
    stack.Reserve(8);
    if (stack.TypeOf(position) == ScriptStack::Type::Table) return stack.PushCopy(position);
    const ScriptContainer* container = ContainerAt(stack, position);
    if (!container || !ObjectAt(stack, position)->Alive()) ThrowWrongType(stack, position, "table");
    container->push(stack, ObjectAt(stack, position)->Address());
}

void PushContainer(ScriptStack stack, const ScriptObject& object, const ScriptContainer& container) {
    ScriptClasses::Get().Of(object.Type()).container = &container;
    PushObject(stack, object);
}

size_t ScriptContainer::IndexOf(ScriptStack stack, size_t size) {
    const double index = ReadNumber(stack, 2);
    const bool inside = index >= 1 && index <= static_cast<double>(size) && index == std::floor(index);
    return inside ? static_cast<size_t>(index) - 1 : size;
}

ScriptContainer::Change ScriptContainer::ChangeOf(ScriptStack stack, size_t size, bool resizes) {
    const double index = ReadNumber(stack, 2), last = static_cast<double>(size);
    const bool empty = stack.IsNil(3);
    if (resizes && empty && size > 0 && index == last) return Change::RemoveLast;
    if (IndexOf(stack, size) < size) return Change::Replace;
    if (resizes && !empty && index == last + 1 && size < ScriptTables::kMaxLength) return Change::Append;
    throw Error(Format("index {0} is out of range for a list of {1}", index, size));
}

Fit ScriptTables::ListFits(ScriptStack stack, int position, Fit (*itemFits)(ScriptStack, int)) {
    if (MapFits(stack, position) == Fit::No) return Fit::No;
    if (stack.IsNil(position)) return Fit::Converts;
    PushAsTable(stack, position);
    stack.GetItem(-1, 1);
    const Fit fit = stack.IsNil(-1) ? Fit::Converts + 10 : itemFits(stack, -1);
    stack.Pop(2);
    return fit;
}

Fit ScriptTables::MapFits(ScriptStack stack, int position) {
    if (stack.IsNil(position)) return Fit::Converts;
    return stack.TypeOf(position) == ScriptStack::Type::Table || ContainerAt(stack, position) ? Fit::Exact : Fit::No;
}

bool ScriptTables::IsEmpty(ScriptStack stack, int position) {
    PushAsTable(stack, position);
    stack.PushNil();
    const bool empty = !stack.NextPair(-2);
    stack.Pop(empty ? 1 : 3);
    return empty;
}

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

void ScriptTables::ReadMap(ScriptStack stack, int position, void* map, ItemReader readItem) {
    if (stack.IsNil(position)) return;
    PushAsTable(stack, position);
    stack.PushNil();
    while (stack.NextPair(-2)) {
        stack.PushCopy(-2);  // Reading a number as a string converts the key in place, which would break `NextPair`.
        readItem(stack, map);
        stack.Pop(2);
    }
    stack.Pop();
}

void ScriptTables::AddPair(ScriptStack stack) {
    stack.IsNil(-2) ? stack.Pop(2) : stack.SetPair(-3);
}

void ScriptTables::WriteBack(ScriptStack stack, int position) {
    const int source = stack.Count();
    if (const ScriptContainer* container = ContainerAt(stack, position)) {
        const ScriptObject& object = *ObjectAt(stack, position);
        if (!container->assign || object.ReadOnly()) throw Error("the container may only be read");
        if (object.Alive()) container->assign(stack, object.Address());
    } else if (stack.TypeOf(position) == ScriptStack::Type::Table) {
        for (stack.PushNil(); stack.NextPair(position);) {
            stack.Pop();
            stack.PushCopy(-1);
            stack.PushNil();
            stack.SetPair(position);
        }
        for (stack.PushNil(); stack.NextPair(source); stack.Pop()) {
            stack.PushCopy(-2);
            stack.PushCopy(-2);
            stack.SetPair(position);
        }
    }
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
