/*
 * Keeps named variables in a flat list of slots, searched linearly by name. Removal empties a slot
 * but leaves it in the list, so adding the same name again reuses it. The component fills the list
 * once from its declared values.
 */
#include "actions/tree/Blackboard.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

const BlackboardVariables::Slot* BlackboardVariables::Find(std::string_view name) const {
    for (const Slot& slot : mSlots) {
        if (slot.name == name) return &slot;
    }
    return nullptr;
}

BlackboardVariables::Slot* BlackboardVariables::Find(std::string_view name) {
    return const_cast<Slot*>(std::as_const(*this).Find(name));
}

const BlackboardValue& BlackboardVariables::Value(std::string_view name) const {
    static constinit const BlackboardValue kNothing;
    const Slot* slot = Find(name);
    return slot ? slot->value : kNothing;
}

void BlackboardVariables::Add(std::string_view name, const BlackboardValue& value) {
    Slot* slot = Find(name);
    if (!slot) slot = &mSlots.emplace_back(Slot{std::string(name)});
    slot->value = value;
    slot->exists = true;
}

void BlackboardVariables::Set(std::string_view name, const BlackboardValue& value) {
    Slot* slot = Find(name);
    if (slot && slot->exists) slot->value = value;
}

bool BlackboardVariables::Has(std::string_view name) const {
    const Slot* slot = Find(name);
    return slot && slot->exists;
}

void BlackboardVariables::Remove(std::string_view name) {
    if (Slot* slot = Find(name)) {
        // Reads don't check `exists`, so the value must be emptied for `Get` to return zero or
        // null.
        slot->value = {};
        slot->exists = false;
    }
}

void Blackboard::AddDeclaredVariables() {
    // A second pass would bring back declared variables that have been removed since.
    if (std::exchange(mDeclared, true)) return;
    const auto add = [this](const auto& declared) {
        for (const auto& [name, value] : declared) {
            // Keeps values added earlier. If a name is declared as int 3 and float 2.5, the int
            // stays and `Get<float>` returns 0.
            if (!Has(name)) Add(name, value);
        }
    };
    add(mInts);
    add(mFloats);
    add(mBools);
    add(mVectors);
}

void Blackboard::Awake() {
    AddDeclaredVariables();
}

REGISTER_COMPONENT(Blackboard)

}  // namespace Quillory
