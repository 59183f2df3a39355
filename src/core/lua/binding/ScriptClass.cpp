#include "core/lua/binding/ScriptClass.h"

#include <lua.hpp>

#include "core/lua/binding/ScriptExport.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

int ScriptOverload::Call(ScriptStack stack) const {
    const int count = signature->count;
    if (count >= 0) lua_settop(stack.Lua(), count);
    int position = count - static_cast<int>(defaults.size());
    for (const ScriptDefault& value : defaults) {
        if (!stack.IsNil(++position)) continue;
        switch (value.type) {
            case ScriptStack::Type::Bool: stack.PushBool(value.number != 0); break;
            case ScriptStack::Type::Number: stack.PushNumber(value.number); break;
            case ScriptStack::Type::String: stack.PushString(value.text); break;
            default: stack.PushNil(); break;
        }
        lua_replace(stack.Lua(), position);
    }
    return signature->call(stack, target);
}

Fit ScriptOverload::Fits(ScriptStack stack) const {
    const int required = signature->count - static_cast<int>(defaults.size());
    Fit sum = Fit::Exact;
    for (int position = 1; position <= signature->count && sum < Fit::No; ++position) {
        const bool filled = position > required && stack.IsNil(position);
        sum = sum + (filled ? 1 : static_cast<int>(signature->fits[position - 1](stack, position)));
    }
    return sum;
}

const ScriptOverload& ScriptOverloads::Choose(ScriptStack stack) const {
    // Don't rate the arguments if there is only one overload: if they are wrong, the call itself throws a more precise
    // error.
    if (overloads.size() == 1) return overloads[0];
    const ScriptOverload* best = nullptr;
    std::pair<int, Fit> bestRate;
    for (const ScriptOverload& overload : overloads) {
        const std::pair rate(std::max(0, stack.Count() - overload.signature->count), overload.Fits(stack));
        if (rate.second >= Fit::No || (best && rate >= bestRate)) continue;
        best = &overload;
        bestRate = rate;
    }
    if (best) return *best;
    std::string types;
    for (int i = 1; i <= stack.Count(); ++i) types.append(i > 1 ? ", " : "").append(TypeNameOf(stack, i));
    throw Error(Format("no overload accepts ({0})", types));
}

std::string_view ScriptClass::Title() const {
    if (!exported.empty()) return exported.front()->name;
    return container ? "container" : "object";
}

const ScriptProperty* ScriptClass::FindProperty(std::string_view property, const ScriptObject* object) const {
    const auto found = properties.find(property);
    if (found == properties.end()) return nullptr;
    const std::type_info* owner = found->second.owner;
    // Find the property even if the object was destroyed, so that the script gets an error about the object, not the
    // property.
    const bool has = !owner || (object && (!object->Alive() || object->Cast(*owner, false)));
    return has ? &found->second : nullptr;
}

const BaseClass* ScriptClass::FindBaseClass(const std::type_info& type) const {
    for (const BaseClass& part : selfAndBaseClasses) {
        if (part.type == &type) return &part;
    }
    return nullptr;
}

bool ScriptClass::IsTwinA(const std::type_info& type) const {
    return twin.type && ScriptClasses::Get().Of(*twin.type).FindBaseClass(type);
}

ScriptClasses::ScriptClasses() {
    // Create the classes first: a function table with the same name as a class adds its functions to that class.
    for (const ScriptExport& each : ScriptExport::All()) {
        if (each.type) FindOrAdd(each.name, each.type);
    }
    for (const ScriptExport& each : ScriptExport::All()) each.describe(FindOrAdd(each.name, each.type));
    for (ScriptClass& type : mClasses) FindExported(type);
}

ScriptClasses& ScriptClasses::Get() {
    return Runtime::State<ScriptClasses>();
}

ScriptClass& ScriptClasses::Add() {
    ScriptClass& added = mClasses.emplace_back();
    added.index = mClasses.size() - 1;
    return added;
}

void ScriptClasses::FindExported(ScriptClass& type) const {
    type.exported.clear();
    if (type.selfAndBaseClasses.empty()) type.exported.push_back(&type);
    std::vector<BaseClass> selfAndBaseClasses = type.selfAndBaseClasses;
    if (type.twin.type) std::ranges::copy(BaseClasses(*type.twin.type), std::back_inserter(selfAndBaseClasses));
    for (const BaseClass& part : selfAndBaseClasses) {
        const auto found = mByType.find(part.type);
        if (found != mByType.end() && !found->second->name.empty()) type.exported.push_back(found->second);
    }
}

ScriptClass& ScriptClasses::Of(const std::type_info& type) {
    ScriptClass*& entry = mByType[&type];
    if (!entry) {
        entry = &Add();
        entry->selfAndBaseClasses = BaseClasses(type);
        FindExported(*entry);
    }
    return *entry;
}

ScriptClass& ScriptClasses::FindOrAdd(std::string_view cppName, const std::type_info* type) {
    std::string name;
    for (const char letter : cppName) {
        if (letter != ':' || !name.ends_with('.')) name += letter == ':' ? '.' : letter;
    }
    ScriptClass*& entry = mByName[name];
    if (!entry) entry = type ? &Of(*type) : &Add();
    entry->name = name;
    return *entry;
}

}  // namespace Quillory
