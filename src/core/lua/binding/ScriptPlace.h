#pragma once

#include "core/lua/binding/ScriptObjectTypes.h"

namespace Quillory {

/// Whether native code may keep what a script gave. Pointers and views hold for one call only.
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

/// What the handle of a native list or map does with it. Functions that change it are none where scripts may not.
struct ScriptContainer {
    size_t (*size)(const void* container);
    /// `push` pushes the content as a new table, `assign` takes it from the table on top.
    void (*push)(ScriptStack stack, const void* container);
    void (*assign)(ScriptStack stack, void* container);
    /// `get` pushes the item whose key lies at position 2, `set` gives it the value at position 3.
    void (*get)(ScriptStack stack, const void* container);
    void (*set)(ScriptStack stack, void* container);

    enum class Change { Replace, Append, RemoveLast };
    /// The key at position 2 as a place in a list, from 0; `size` for one outside.
    static size_t PlaceOf(ScriptStack stack, size_t size);
    /// What the script's key and value ask of a list; throws when it cannot be done.
    static Change ChangeOf(ScriptStack stack, size_t size, bool resizes);
};

void PushContainer(ScriptStack stack, const ScriptObject& object, const ScriptContainer& container);
/// Pushes a table itself, or a new one with what the handle of a container holds; throws for other values.
void PushAsTable(ScriptStack stack, int position);

/// What scripts do with a field or variable of one type.
struct ScriptPlace {
    /// Pushes the value: objects and containers as handles that live as long as `whole`, the rest as values.
    void (*get)(ScriptStack stack, const ScriptObject& whole, void* place);
    /// Sets the value from the top of the stack; none when it may only be read.
    void (*set)(ScriptStack stack, void* place);
};

template <class T>
void AssignFromScript(ScriptStack stack, void* place) {
    *static_cast<T*>(place) = ScriptType<T>::Read(stack, -1);
}

template <class T>
struct ScriptContainerOf;

/// Pushes a copy of what may move or go while a script holds it. The copy refuses the changes that would be lost.
template <class T>
void PushUnchangeable(ScriptStack stack, const T& value) {
    if constexpr (ScriptContainerType<T>) {
        PushContainer(stack, ScriptObject::Own(new const T(value)), ScriptContainerOf<T>::kContainer);
    } else if constexpr (ScriptClassType<T> && !CrossesByAddress<T>) {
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
            found == items.end() ? stack.PushNothing() : PushUnchangeable<Item>(stack, found->second);
        } else {
            const size_t place = ScriptContainer::PlaceOf(stack, items.size());
            place == items.size() ? stack.PushNothing() : PushUnchangeable<Item>(stack, items[place]);
        }
    }
    static void Set(ScriptStack stack, void* container) {
        T& items = *static_cast<T*>(container);
        if constexpr (kIsMap) {
            auto key = ScriptType<typename T::key_type>::Read(stack, 2);
            if (stack.IsNothing(3)) return void(items.erase(key));
            items.insert_or_assign(std::move(key), ScriptType<Item>::Read(stack, 3));
        } else {
            constexpr bool kResizes = requires { items.pop_back(); };
            [[maybe_unused]] const auto change = ScriptContainer::ChangeOf(stack, items.size(), kResizes);
            if constexpr (kResizes) {
                if (change == ScriptContainer::Change::RemoveLast) return items.pop_back();
                if (change == ScriptContainer::Change::Append) return items.push_back(ScriptType<Item>::Read(stack, 3));
            }
            items[ScriptContainer::PlaceOf(stack, items.size())] = ScriptType<Item>::Read(stack, 3);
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
void PushPlace(ScriptStack stack, [[maybe_unused]] const ScriptObject& whole, void* place) {
    T* value = static_cast<T*>(place);
    if constexpr (ScriptContainerType<T>) {
        PushContainer(stack, whole.Part(value), ScriptContainerOf<std::remove_const_t<T>>::kContainer);
    } else if constexpr (ScriptClassType<T> && !std::is_base_of_v<Tracked, T>) {
        PushObject(stack, whole.Part(value));
    } else {
        PushValue(stack, *value);
    }
}

template <class T>
inline constexpr ScriptPlace kScriptPlace = [] {
    if constexpr (CanKeepFromScripts<T>() && !std::is_base_of_v<Tracked, T>) {
        return ScriptPlace{&PushPlace<T>, &AssignFromScript<T>};
    } else {
        return ScriptPlace{&PushPlace<T>, nullptr};
    }
}();

}  // namespace Quillory
