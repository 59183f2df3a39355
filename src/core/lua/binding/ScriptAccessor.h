#pragma once

#include "core/lua/binding/ScriptObjectTypes.h"

namespace Quillory {

/// Whether native code may store values of this type that come from scripts. Pointers and views are only valid during a
/// call.
template <class T>
consteval bool CanKeepFromScripts() {
    if constexpr (std::is_const_v<T> || std::is_pointer_v<T> || std::is_same_v<T, std::string_view>) {
        return false;
    } else if constexpr (requires { typename ScriptType<T>::Key; }) {
        return CanKeepFromScripts<typename T::key_type>() && CanKeepFromScripts<typename T::mapped_type>();
    } else if constexpr (!ScriptClassType<T> && requires { typename T::value_type; }) {
        return CanKeepFromScripts<typename T::value_type>();
    } else {
        return std::is_copy_assignable_v<T>;
    }
}

/// How scripts access a native list or map. `assign` and `set` are null if it is read-only.
struct ScriptContainer {
    size_t (*size)(const void* container);
    /// Pushes a new table with the container's content.
    void (*push)(ScriptStack stack, const void* container);
    /// Replaces the container's content with the content of the table on top of the stack.
    void (*assign)(ScriptStack stack, void* container);
    /// Pushes the item whose key is at position 2 of the stack.
    void (*get)(ScriptStack stack, const void* container);
    /// Changes the item whose key is at position 2 of the stack to the value at position 3.
    void (*set)(ScriptStack stack, void* container);

    enum class Change { Replace, Append, RemoveLast };
    /// Converts the key at position 2 to a zero-based index. Returns `size` if the key is out of range.
    static size_t IndexOf(ScriptStack stack, size_t size);
    /// Returns how an assignment by a script changes a list. Expects the index at position 2 of the stack, and the new
    /// value at position 3. Throws `Error` if the index is out of range.
    static Change ChangeOf(ScriptStack stack, size_t size, bool resizes);
};

void PushContainer(ScriptStack stack, const ScriptObject& object, const ScriptContainer& container);
/// Pushes the table at this position, or the content of a native container as a new table. Throws `Error` for other
/// values.
void PushAsTable(ScriptStack stack, int position);

/// Getter and setter for fields and variables of one type, for use by scripts.
struct ScriptAccessor {
    /// Pushes the value at `address`. `owner` is the object that contains the value, or empty for a static variable.
    /// Objects and containers are pushed as handles, which are valid as long as `owner` exists.
    void (*get)(ScriptStack stack, const ScriptObject& owner, void* address);
    /// Assigns the value on top of the stack to the variable at `address`. Null if the type is read-only for scripts.
    void (*set)(ScriptStack stack, void* address);
};

template <class T>
void AssignFromScript(ScriptStack stack, void* address) {
    *static_cast<T*>(address) = ScriptType<T>::Read(stack, -1);
}

template <class T>
struct ScriptContainerOf;

/// Pushes a copy of a value that may be moved or destroyed while a script refers to it. The copy is read-only, because
/// changes to it would be lost.
template <class T>
void PushReadOnlyCopy(ScriptStack stack, const T& value) {
    if constexpr (ScriptContainerType<T>) {
        PushContainer(stack, ScriptObject::Own(new const T(value)), ScriptContainerOf<T>::kContainer);
    } else if constexpr (ScriptClassType<T> && !PassedByAddress<T>) {
        PushObject(stack, ScriptObject::Own(new const T(value)));
    } else {
        PushValue(stack, value);
    }
}

template <class T>
struct ScriptContainerOf {
    using Item = typename ScriptType<T>::Item;
    static constexpr bool kIsMap = requires { typename T::key_type; };

    static size_t Size(const void* container) { return static_cast<const T*>(container)->size(); }
    static void Push(ScriptStack stack, const void* container) {
        ScriptType<T>::Push(stack, *static_cast<const T*>(container));
    }
    static void Get(ScriptStack stack, const void* container) {
        const T& items = *static_cast<const T*>(container);
        if constexpr (kIsMap) {
            const auto found = items.find(ScriptType<typename T::key_type>::Read(stack, 2));
            found == items.end() ? stack.PushNil() : PushReadOnlyCopy<Item>(stack, found->second);
        } else {
            const size_t index = ScriptContainer::IndexOf(stack, items.size());
            index == items.size() ? stack.PushNil() : PushReadOnlyCopy<Item>(stack, items[index]);
        }
    }
    static void Set(ScriptStack stack, void* container) {
        T& items = *static_cast<T*>(container);
        if constexpr (kIsMap) {
            auto key = ScriptType<typename T::key_type>::Read(stack, 2);
            if (stack.IsNil(3)) return void(items.erase(key));
            items.insert_or_assign(std::move(key), ScriptType<Item>::Read(stack, 3));
        } else {
            constexpr bool kResizes = requires { items.pop_back(); };
            [[maybe_unused]] const auto change = ScriptContainer::ChangeOf(stack, items.size(), kResizes);
            if constexpr (kResizes) {
                if (change == ScriptContainer::Change::RemoveLast) return items.pop_back();
                if (change == ScriptContainer::Change::Append) return items.push_back(ScriptType<Item>::Read(stack, 3));
            }
            items[ScriptContainer::IndexOf(stack, items.size())] = ScriptType<Item>::Read(stack, 3);
        }
    }

    static constexpr ScriptContainer kContainer = [] {
        if constexpr (CanKeepFromScripts<T>()) {
            return ScriptContainer{&Size, &Push, &AssignFromScript<T>, &Get, &Set};
        } else {
            return ScriptContainer{&Size, &Push, nullptr, &Get, nullptr};
        }
    }();
};

template <class T>
void PushVariable(ScriptStack stack, [[maybe_unused]] const ScriptObject& owner, void* address) {
    T* value = static_cast<T*>(address);
    if constexpr (ScriptContainerType<T>) {
        PushContainer(stack, owner.Member(value), ScriptContainerOf<std::remove_const_t<T>>::kContainer);
    } else if constexpr (ScriptClassType<T> && !std::is_base_of_v<Tracked, T>) {
        PushObject(stack, owner.Member(value));
    } else {
        PushValue(stack, *value);
    }
}

template <class T>
inline constexpr ScriptAccessor kScriptAccessor = [] {
    if constexpr (CanKeepFromScripts<T>() && !std::is_base_of_v<Tracked, T>) {
        return ScriptAccessor{&PushVariable<T>, &AssignFromScript<T>};
    } else {
        return ScriptAccessor{&PushVariable<T>, nullptr};
    }
}();

}  // namespace Quillory
