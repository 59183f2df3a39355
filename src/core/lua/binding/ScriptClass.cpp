#include "core/lua/binding/ScriptClass.h"

#include <lua.hpp>

#include "core/lua/binding/ScriptExport.h"
#include "core/strings/StringFunctions.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

/// Converts a C++ name such as "StageManager::StageCreateConfig" to "StageManager.StageCreateConfig".
std::string ToScriptName(std::string_view cppName) {
    return ReplaceAll(cppName, "::", ".");
}

}  // namespace

int ScriptOverload::Call(ScriptStack stack) const {
    const int count = signature->count;
    // The function accepts any arguments, and has no default values.
    if (count == ScriptSignature::kAnyCount) return signature->call(stack, target);

    stack.SetCount(count);
    int position = count - static_cast<int>(defaults.size());
    for (const ScriptDefault& value : defaults) {
        ++position;
        if (!stack.IsNil(position)) continue;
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
    // Prefer an overload that needs fewer default values. This counts far less than an argument that must be converted.
    constexpr int kUsesDefault = 1;
    const int required = signature->count - static_cast<int>(defaults.size());
    // A rating is a number of steps away from `Fit::Exact`, which is 0. Add up the steps of all arguments.
    Fit sum = Fit::Exact;
    for (int position = 1; position <= signature->count && sum < Fit::No; ++position) {
        const bool usesDefault = position > required && stack.IsNil(position);
        const int steps = usesDefault ? kUsesDefault : static_cast<int>(signature->fits[position - 1](stack, position));
        sum = Worsen(sum, steps);
    }
    return sum;
}

const ScriptOverload& ScriptOverloads::Choose(ScriptStack stack) const {
    // Don't rate the arguments if there is only one overload: if they are wrong, the call itself throws a more precise
    // error.
    if (overloads.size() == 1) return overloads[0];

    // Lower ratings are better. The number of dropped arguments counts first, then how well the others fit.
    const ScriptOverload* best = nullptr;
    std::pair<int, Fit> bestRating;
    for (const ScriptOverload& overload : overloads) {
        const int dropped = std::max(0, stack.Count() - overload.signature->count);
        const std::pair rating(dropped, overload.Fits(stack));
        if (rating.second >= Fit::No || (best && rating >= bestRating)) continue;
        best = &overload;
        bestRating = rating;
    }
    if (best) return *best;

    std::string types;
    for (int i = 1; i <= stack.Count(); ++i) types.append(i > 1 ? ", " : "").append(TypeNameOf(stack, i));
    throw Error(Format("no overload accepts ({0})", types));
}

std::string_view ScriptClass::Title() const {
    if (!classesToSearch.empty()) return classesToSearch.front()->name;
    return container ? "container" : "object";
}

const ScriptProperty* ScriptClass::FindProperty(std::string_view property, const ScriptObject* object) const {
    const auto found = properties.find(property);
    if (found == properties.end()) return nullptr;
    const ScriptProperty& candidate = found->second;
    if (candidate.IsStatic()) return &candidate;
    if (!object) return nullptr;
    // Find the property even if the object was destroyed, so that the script gets an error about the object, not the
    // property.
    if (!object->Alive()) return &candidate;
    // For example, scripts can use the properties of a `RectTransform` on its transform, but not every transform has
    // one.
    return object->Cast(*candidate.owner, /*writable=*/false) ? &candidate : nullptr;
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
    // Do this last, because it depends on the names and twins (see `ScriptTwin`) of all classes.
    for (ScriptClass& type : mClasses) ListClassesToSearch(type);
}

ScriptClasses& ScriptClasses::Get() {
    return Runtime::State<ScriptClasses>();
}

ScriptClass& ScriptClasses::Add() {
    ScriptClass& added = mClasses.emplace_back();
    added.index = mClasses.size() - 1;
    return added;
}

void ScriptClasses::ListClassesToSearch(ScriptClass& type) const {
    type.classesToSearch.clear();
    const bool isFunctionTable = type.selfAndBaseClasses.empty();
    if (isFunctionTable) type.classesToSearch.push_back(&type);

    // Scripts use some pairs of objects as a single one, such as a transform and its `RectTransform`. The members of
    // the other object, the twin, are accessible, too.
    std::vector<BaseClass> candidates = type.selfAndBaseClasses;
    if (type.twin.type) std::ranges::copy(BaseClasses(*type.twin.type), std::back_inserter(candidates));
    for (const BaseClass& candidate : candidates) {
        const auto found = mByType.find(candidate.type);
        const bool isExported = found != mByType.end() && !found->second->name.empty();
        if (isExported) type.classesToSearch.push_back(found->second);
    }
}

ScriptClass& ScriptClasses::Of(const std::type_info& type) {
    ScriptClass*& entry = mByType[&type];
    if (!entry) {
        entry = &Add();
        entry->selfAndBaseClasses = BaseClasses(type);
        ListClassesToSearch(*entry);
    }
    return *entry;
}

ScriptClass& ScriptClasses::FindOrAdd(std::string_view cppName, const std::type_info* type) {
    const std::string name = ToScriptName(cppName);
    ScriptClass*& entry = mByName[name];
    if (!entry) entry = type ? &Of(*type) : &Add();
    entry->name = name;
    return *entry;
}

}  // namespace Quillory
