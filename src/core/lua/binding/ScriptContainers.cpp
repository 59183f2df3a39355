#include "core/lua/binding/ScriptContainers.h"

#include "core/lua/binding/ScriptClass.h"
#include "core/lua/binding/ScriptPlace.h"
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
    if (stack.KindOf(position) == ScriptStack::Kind::Table) return stack.PushCopy(position);
    const ScriptContainer* container = ContainerAt(stack, position);
    if (!container || !ObjectAt(stack, position)->Alive()) ThrowWrongKind(stack, position, "table");
    container->push(stack, ObjectAt(stack, position)->Address());
}

void PushContainer(ScriptStack stack, const ScriptObject& object, const ScriptContainer& container) {
    ScriptClasses::Get().Of(object.Type()).container = &container;
    PushObject(stack, object);
}

size_t ScriptContainer::PlaceOf(ScriptStack stack, size_t size) {
    const double index = ReadNumber(stack, 2);
    const bool inside = index >= 1 && index <= static_cast<double>(size) && index == std::floor(index);
    return inside ? static_cast<size_t>(index) - 1 : size;
}

ScriptContainer::Change ScriptContainer::ChangeOf(ScriptStack stack, size_t size, bool resizes) {
    const double index = ReadNumber(stack, 2), last = static_cast<double>(size);
    const bool empty = stack.IsNothing(3);
    if (resizes && empty && size > 0 && index == last) return Change::RemoveLast;
    if (PlaceOf(stack, size) < size) return Change::Replace;
    if (resizes && !empty && index == last + 1 && size < ScriptTables::kLongest) return Change::Append;
    throw Error(Format("index {0} is out of range for a list of {1}", index, size));
}

Fit ScriptTables::ListFits(ScriptStack stack, int position, Fit (*itemFits)(ScriptStack, int)) {
    if (MapFits(stack, position) == Fit::No) return Fit::No;
    if (stack.IsNothing(position)) return Fit::Converts;
    PushAsTable(stack, position);
    stack.GetItem(-1, 1);
    const Fit fit = stack.IsNothing(-1) ? Fit::Converts + 10 : itemFits(stack, -1);
    stack.Drop(2);
    return fit;
}

Fit ScriptTables::MapFits(ScriptStack stack, int position) {
    if (stack.IsNothing(position)) return Fit::Converts;
    return stack.KindOf(position) == ScriptStack::Kind::Table || ContainerAt(stack, position) ? Fit::Exact : Fit::No;
}

bool ScriptTables::IsEmpty(ScriptStack stack, int position) {
    PushAsTable(stack, position);
    stack.PushNothing();
    const bool empty = !stack.NextPair(-2);
    stack.Drop(empty ? 1 : 3);
    return empty;
}

void ScriptTables::ReadList(ScriptStack stack, int position, void* list, Taker take) {
    if (stack.IsNothing(position)) return;
    PushAsTable(stack, position);
    const int count = stack.Length(-1);
    if (static_cast<size_t>(count) > kLongest) throw Error("the list is too long");
    for (int i = 1; i <= count; ++i) {
        stack.GetItem(-1, i);
        take(stack, list);
        stack.Drop();
    }
    stack.Drop();
}

void ScriptTables::ReadMap(ScriptStack stack, int position, void* map, Taker take) {
    if (stack.IsNothing(position)) return;
    PushAsTable(stack, position);
    stack.PushNothing();
    while (stack.NextPair(-2)) {
        stack.PushCopy(-2);  // Reading a number as a string converts the key in place, which would break `NextPair`.
        take(stack, map);
        stack.Drop(2);
    }
    stack.Drop();
}

void ScriptTables::AddPair(ScriptStack stack) {
    stack.IsNothing(-2) ? stack.Drop(2) : stack.SetPair(-3);
}

void ScriptTables::WriteBack(ScriptStack stack, int position) {
    const int source = stack.Count();
    if (const ScriptContainer* container = ContainerAt(stack, position)) {
        const ScriptObject& object = *ObjectAt(stack, position);
        if (!container->assign || object.ReadOnly()) throw Error("the container may only be read");
        if (object.Alive()) container->assign(stack, object.Address());
    } else if (stack.KindOf(position) == ScriptStack::Kind::Table) {
        for (stack.PushNothing(); stack.NextPair(position);) {
            stack.Drop();
            stack.PushCopy(-1);
            stack.PushNothing();
            stack.SetPair(position);
        }
        for (stack.PushNothing(); stack.NextPair(source); stack.Drop()) {
            stack.PushCopy(-2);
            stack.PushCopy(-2);
            stack.SetPair(position);
        }
    }
    stack.Drop();
}

void ScriptType<std::vector<uint8_t>>::Push(ScriptStack stack, const std::vector<uint8_t>& bytes) {
    stack.PushText({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::vector<uint8_t> ScriptType<std::vector<uint8_t>>::Read(ScriptStack stack, int position) {
    const std::string_view text = ScriptType<std::string_view>::Read(stack, position);
    return {text.begin(), text.end()};
}

}  // namespace Quillory
