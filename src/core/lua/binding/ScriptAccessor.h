#pragma once

#include "core/lua/binding/ScriptObjectTypes.h"

namespace Quillory {

/// Whether scripts may assign values to variables of this type.
template <class T>
consteval bool IsAssignableByScripts() {
    if constexpr (std::is_const_v<T>) {
        return false;
    } else if constexpr (std::is_pointer_v<T> || std::is_same_v<T, std::string_view>) {
        // A pointer or view from a script is only valid during the call, so native code must not store it.
        return false;
    } else if constexpr (requires { typename ScriptType<T>::Key; }) {
        // A map.
        return IsAssignableByScripts<typename T::key_type>() && IsAssignableByScripts<typename T::mapped_type>();
    } else if constexpr (!ScriptClassType<T> && requires { typename T::value_type; }) {
        // A list, string or optional.
        return IsAssignableByScripts<typename T::value_type>();
    } else {
        return std::is_copy_assignable_v<T>;
    }
}

/// How scripts access a native list or map. `assign` and `set` are null if it is read-only.
struct ScriptContainer {
    /// Stack positions of the arguments of `get` and `set`. Position 1 is the container itself.
    static constexpr int kKey = 2;
    static constexpr int kValue = 3;

    size_t (*size)(const void* container);
    /// Pushes a new table with the container's content.
    void (*push)(ScriptStack stack, const void* container);
    /// Replaces the container's content with the content of the table on top of the stack.
    void (*assign)(ScriptStack stack, void* container);
    /// Pushes the item whose key is at position `kKey` of the stack, or nil if there is none.
    void (*get)(ScriptStack stack, const void* container);
    /// Changes the item whose key is at position `kKey` of the stack to the value at position `kValue`. Nil removes the
    /// item of a map. For lists, see `CheckChange`.
    void (*set)(ScriptStack stack, void* container);

    enum class Change { Replace, Append, RemoveLast };
    /// Converts a script's index into a list, which is at position `kKey` and starts at 1, to a C++ index. Returns
    /// nullopt if it is out of range.
    static std::optional<size_t> IndexOf(ScriptStack stack, size_t size);
    /// Checks the index of the assignment `list[key] = value`, and throws `Error` if it is out of range. Returns how
    /// the assignment changes the list. If the list `canResize`, a value right after the last item is appended, and nil
    /// removes the last item. At all other positions, nil is read like any other value: it becomes an empty value, or
    /// an error if the item's type has none.
    static Change CheckChange(ScriptStack stack, size_t size, bool canResize);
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
    // `Own` returns a reference that deletes the copy when scripts no longer use it.
    if constexpr (ScriptContainerType<T>) {
        // A list or map. The last argument says how scripts access its items.
        PushContainer(stack, ScriptObject::Own(new const T(value)), ScriptContainerOf<T>::kContainer);
    } else if constexpr (ScriptClassType<T> && !PassedByAddress<T>) {
        PushObject(stack, ScriptObject::Own(new const T(value)));
    } else {
        // Numbers, strings and the like are copied anyway. Objects with `PassedByAddress` don't need a copy: either
        // they exist until the game ends, or their handles notice when they are destroyed.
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
            const auto found = items.find(ScriptType<typename T::key_type>::Read(stack, ScriptContainer::kKey));
            found == items.end() ? stack.PushNil() : PushReadOnlyCopy<Item>(stack, found->second);
        } else {
            const std::optional<size_t> index = ScriptContainer::IndexOf(stack, items.size());
            index ? PushReadOnlyCopy<Item>(stack, items[*index]) : stack.PushNil();
        }
    }
    static void Set(ScriptStack stack, void* container) {
        constexpr int kKey = ScriptContainer::kKey, kValue = ScriptContainer::kValue;
        T& items = *static_cast<T*>(container);
        if constexpr (kIsMap) {
            auto key = ScriptType<typename T::key_type>::Read(stack, kKey);
            if (stack.IsNil(kValue)) {
                items.erase(key);
            } else {
                items.insert_or_assign(std::move(key), ScriptType<Item>::Read(stack, kValue));
            }
        } else {
            // False for an array, whose length is fixed.
            constexpr bool kCanResize = requires { items.pop_back(); };
            // This throws an error if the script's index is out of range.
            [[maybe_unused]] const auto change = ScriptContainer::CheckChange(stack, items.size(), kCanResize);
            if constexpr (kCanResize) {
                using Change = ScriptContainer::Change;
                if (change == Change::RemoveLast) return items.pop_back();
                if (change == Change::Append) return items.push_back(ScriptType<Item>::Read(stack, kValue));
            }
            // Replace an existing item.
            const std::optional<size_t> index = ScriptContainer::IndexOf(stack, items.size());
            items[*index] = ScriptType<Item>::Read(stack, kValue);
        }
    }

    static constexpr ScriptContainer kContainer = [] {
        if constexpr (IsAssignableByScripts<T>()) {
            return ScriptContainer{
                .size = &Size, .push = &Push, .assign = &AssignFromScript<T>, .get = &Get, .set = &Set};
        } else {
            return ScriptContainer{.size = &Size, .push = &Push, .assign = nullptr, .get = &Get, .set = nullptr};
        }
    }();
};

/// Pushes the variable at `address`, as described at `ScriptAccessor::get`.
template <class T>
void PushVariable(ScriptStack stack, [[maybe_unused]] const ScriptObject& owner, void* address) {
    T* value = static_cast<T*>(address);
    // `Member` returns a reference that is valid as long as the owner exists.
    if constexpr (ScriptContainerType<T>) {
        // A list or map. The last argument says how scripts access its items.
        PushContainer(stack, owner.Member(value), ScriptContainerOf<std::remove_const_t<T>>::kContainer);
    } else if constexpr (ScriptClassType<T> && !std::is_base_of_v<Tracked, T>) {
        PushObject(stack, owner.Member(value));
    } else {
        // A number, a string or the like. Or a `Tracked` object, whose handle doesn't need the owner: it notices when
        // the object itself is destroyed.
        PushValue(stack, *value);
    }
}

template <class T>
inline constexpr ScriptAccessor kScriptAccessor = [] {
    // Scripts can change the members of a `Tracked` object, but they can't replace the object itself.
    if constexpr (IsAssignableByScripts<T>() && !std::is_base_of_v<Tracked, T>) {
        return ScriptAccessor{.get = &PushVariable<T>, .set = &AssignFromScript<T>};
    } else {
        return ScriptAccessor{.get = &PushVariable<T>, .set = nullptr};
    }
}();

}  // namespace Quillory
