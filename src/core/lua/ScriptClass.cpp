/*
 * Keeps the descriptions of classes, found by type or by exported name, and links them to their
 * base classes. The constructor fills them from the exports; Of adds nameless entries for types
 * met later, and Learn ties those to the nearest known class. Entries are never moved or removed,
 * since the maps, the base links and the Lua closures hold their addresses; a deque that only
 * grows at the end ensures that.
 */
#include "core/lua/ScriptClass.h"

#include "core/lua/ScriptExport.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

const ScriptOverload& ScriptOverloads::Choose(ScriptStack stack) const {
    // A single function checks its arguments itself and says what is wrong.
    if (all.size() == 1) return all[0];
    const ScriptOverload* best = nullptr;
    int bestRate = 0;
    for (const ScriptOverload& overload : all) {
        const int rate = overload.rate(stack);
        // With rates 2, 1 and 1 the second is taken: an equal rate does not replace the best, so
        // the earlier one stays.
        if (rate < 0 || (best && rate >= bestRate)) continue;
        best = &overload;
        bestRate = rate;
    }
    if (best) return *best;
    std::string kinds;
    for (int i = 1; i <= stack.Count(); ++i) kinds.append(i > 1 ? ", " : "").append(stack.NameOf(i));
    throw Error(Format("no form takes ({0})", kinds));
}

std::string_view ScriptClass::Title() const {
    std::string_view title;
    Visit([&](const ScriptClass& part) { return !(title = part.name).empty(); });
    return title.empty() ? "object" : title;
}

const ScriptProperty* ScriptClass::FindProperty(std::string_view property) const {
    const auto found = properties.find(property);
    return found == properties.end() ? nullptr : &found->second;
}

std::optional<ptrdiff_t> ScriptClass::ShiftTo(const ScriptClass& base) const {
    if (&base == this) return 0;
    for (const Base& direct : bases) {
        // Shifts add up along the way: a base at 8 whose own base lies 16 further in gives 24.
        if (const auto rest = direct.type->ShiftTo(base)) return direct.shift + *rest;
    }
    return std::nullopt;
}

ScriptClasses::ScriptClasses() {
    // A class gets its name before others refer to it.
    for (const ScriptExport& each : ScriptExport::All()) {
        if (each.Type()) Named(each.Name(), each.Type());
    }
    for (const ScriptExport& each : ScriptExport::All()) each.Run(*this, Named(each.Name(), each.Type()));
}

ScriptClasses& ScriptClasses::Get() {
    return Runtime::State<ScriptClasses>();
}

ScriptClass& ScriptClasses::Add() {
    ScriptClass& added = mClasses.emplace_back();
    // The index is the place in the deque, and ScriptState finds its slots for the class by it.
    added.index = mClasses.size() - 1;
    return added;
}

ScriptClass& ScriptClasses::Of(const std::type_info& type) {
    ScriptClass*& known = mByType[&type];
    if (!known) known = &Add();
    return *known;
}

ScriptClass& ScriptClasses::Named(std::string_view spelled, const std::type_info* type) {
    std::string name;
    for (const char letter : spelled) {
        // Of two colons the first adds the dot and the second finds it there, so
        // "StageManager::StageCreateConfig" becomes "StageManager.StageCreateConfig".
        if (letter != ':') name += letter;
        else if (!name.ends_with('.')) name += '.';
    }
    ScriptClass*& known = mByName[name];
    if (!known) known = type ? &Of(*type) : &Add();
    if (type) mByType[type] = known;
    known->name = name;
    return *known;
}

const ScriptClass* ScriptClasses::Derived(const ScriptClass& base, const void*& part) const {
    for (const ScriptClass& candidate : mClasses) {
        for (const ScriptClass::Base& link : candidate.bases) {
            // Links made by Learn have no `whole` and are skipped. On success `part` moves on to
            // the object of the class returned, ready for the next step.
            const void* whole = link.type == &base && link.whole ? link.whole(part) : nullptr;
            if (!whole) continue;
            part = whole;
            return &candidate;
        }
    }
    return nullptr;
}

void ScriptClasses::Learn(const std::type_info& type, const void* whole, const std::type_info& base,
                          const void* part) {
    ScriptClass& learned = Of(type);
    const ScriptClass* nearest = &Of(base);
    if (learned.ShiftTo(*nearest)) return;
    // An exported class between the two serves the object better.
    while (const ScriptClass* derived = Derived(*nearest, part)) nearest = derived;
    // A part at 0x1010 in a whole at 0x1000 gives a shift of 16.
    learned.bases.push_back({nearest, static_cast<const char*>(part) - static_cast<const char*>(whole), nullptr});
}

}  // namespace Quillory
