#pragma once

#include <array>
#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

#include "core/lua/binding/ScriptType.h"

namespace Quillory {

template <class T>
struct ScriptType<std::optional<T>> {
    static void Push(ScriptStack stack, const std::optional<T>& value) {
        value ? ScriptType<T>::Push(stack, *value) : stack.PushNil();
    }
    static Fit Fits(ScriptStack stack, int position) {
        return stack.IsNil(position) ? Fit::Converts : ScriptType<T>::Fits(stack, position);
    }
    static std::optional<T> Read(ScriptStack stack, int position) {
        if (stack.IsNil(position)) return std::nullopt;
        return ScriptType<T>::Read(stack, position);
    }
};

/// List and map operations that don't depend on the element type. Where a table is expected, scripts may also pass a
/// native container, or nil for an empty one.
struct ScriptTables {
    /// Maximum length of a list. Without this limit, a table with a single huge index would be read as a huge list.
    static constexpr size_t kMaxLength = 1 << 22;

    /// Reads an item from the top of the stack into the container. For a map, the key is on top and the value below it.
    using ItemReader = void (*)(ScriptStack stack, void* container);

    /// Rates how well a script's value fits a parameter that is a list. Only checks the type of the first item.
    static Fit ListFits(ScriptStack stack, int position, Fit (*itemFits)(ScriptStack, int));
    static Fit MapFits(ScriptStack stack, int position);
    static bool IsEmpty(ScriptStack stack, int position);
    static void ReadList(ScriptStack stack, int position, void* list, ItemReader readItem);
    static void ReadMap(ScriptStack stack, int position, void* map, ItemReader readItem);
    /// Pops a value and the key below it, and adds them to the table below them. Skips the pair if the key is nil, as
    /// it is for a destroyed object.
    static void AddPair(ScriptStack stack);
    /// Pops a table, and copies its content to the table or container that the script passed at `position`.
    static void WriteBack(ScriptStack stack, int position);
};

/// Lists are passed to scripts as new tables, with indices starting at 1.
template <class List>
struct ScriptListType {
    using Item = typename List::value_type;
    static_assert(!std::is_same_v<Item, std::string_view>, "the strings wouldn't outlive the call");

    static void Push(ScriptStack stack, const List& list) {
        const int count = static_cast<int>(list.size());
        stack.NewTable(count, 0);
        for (int i = 0; i < count; ++i) {
            ScriptType<Item>::Push(stack, list[i]);
            stack.SetItem(-2, i + 1);
        }
    }
    static Fit Fits(ScriptStack stack, int position) {
        return ScriptTables::ListFits(stack, position, &ScriptType<Item>::Fits);
    }
};

template <class T>
struct ScriptType<std::vector<T>> : ScriptListType<std::vector<T>> {
    static std::vector<T> Read(ScriptStack stack, int position) {
        std::vector<T> list;
        ScriptTables::ReadList(stack, position, &list, [](ScriptStack from, void* to) {
            static_cast<std::vector<T>*>(to)->push_back(ScriptType<T>::Read(from, -1));
        });
        return list;
    }
};

/// Arrays of fixed length. Surplus items of the script's list are dropped, and missing ones get default values.
template <class T, size_t kSize>
struct ScriptType<std::array<T, kSize>> : ScriptListType<std::array<T, kSize>> {
    static std::array<T, kSize> Read(ScriptStack stack, int position) {
        struct Filling {
            std::array<T, kSize> items{};
            size_t count = 0;
        } filling;
        ScriptTables::ReadList(stack, position, &filling, [](ScriptStack from, void* to) {
            Filling& list = *static_cast<Filling*>(to);
            if (list.count < kSize) list.items[list.count++] = ScriptType<T>::Read(from, -1);
        });
        return filling.items;
    }
};

/// Bytes are passed as strings.
template <>
struct ScriptType<std::vector<uint8_t>> : ScriptType<std::string_view> {
    static void Push(ScriptStack stack, const std::vector<uint8_t>& bytes);
    static std::vector<uint8_t> Read(ScriptStack stack, int position);
};

/// Maps are passed to scripts as new tables.
template <class Map>
struct ScriptMapType {
    using Key = typename Map::key_type;
    using Item = typename Map::mapped_type;

    static void Push(ScriptStack stack, const Map& map) {
        stack.NewTable(0, static_cast<int>(map.size()));
        for (const auto& pair : map) {
            ScriptType<Key>::Push(stack, pair.first);
            ScriptType<Item>::Push(stack, pair.second);
            ScriptTables::AddPair(stack);
        }
    }
    static constexpr auto& Fits = ScriptTables::MapFits;
    static Map Read(ScriptStack stack, int position) {
        Map map;
        ScriptTables::ReadMap(stack, position, &map, [](ScriptStack from, void* to) {
            static_cast<Map*>(to)->insert_or_assign(ScriptType<Key>::Read(from, -1), ScriptType<Item>::Read(from, -2));
        });
        return map;
    }
};

template <class... Parts>
struct ScriptType<std::map<Parts...>> : ScriptMapType<std::map<Parts...>> {};
template <class... Parts>
struct ScriptType<std::unordered_map<Parts...>> : ScriptMapType<std::unordered_map<Parts...>> {};

template <class T>
concept ScriptContainerType = requires { typename ScriptType<std::remove_const_t<T>>::Item; };

}  // namespace Quillory
