/*
 * Converts optionals, lists, arrays, byte vectors and maps between C++ and script values by
 * specializing ScriptType with Push, Fits and Read. Items, keys and values go through the
 * ScriptType of their own type, so containers can nest. Positions may count from the top of the
 * stack, so code that pushes something before it uses such a position has to shift it first.
 */
#pragma once

#include <array>
#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

#include "core/lua/ScriptType.h"

namespace Quillory {

template <class T>
struct ScriptType<std::optional<T>> {
    static void Push(ScriptStack stack, const std::optional<T>& value) {
        value ? ScriptType<T>::Push(stack, *value) : stack.PushNothing();
    }
    static Fit Fits(ScriptStack stack, int position) {
        return stack.IsNothing(position) ? Fit::Converts : ScriptType<T>::Fits(stack, position);
    }
    static std::optional<T> Read(ScriptStack stack, int position) {
        if (stack.IsNothing(position)) return std::nullopt;
        return ScriptType<T>::Read(stack, position);
    }
};

/// Lists cross as tables with the items from 1 on, each time a new one. Nothing reads as the empty list.
template <class List>
struct ScriptListType {
    using Item = typename List::value_type;

    static void Push(ScriptStack stack, const List& list) {
        stack.NewTable(static_cast<int>(list.size()), 0);
        Write(stack, -1, list);
    }
    /// Puts the items into a table that is there already.
    static void Write(ScriptStack stack, int table, const List& list) {
        // A pushed item moves the table one place further from the top, so -1 has to become -2 by
        // the time SetItem runs. Positive positions stay as they are.
        const int place = table < 0 ? table - 1 : table;
        int index = 0;
        for (const Item& item : list) {
            ScriptType<Item>::Push(stack, item);
            stack.SetItem(place, ++index);
        }
        // Clears the tail of a longer old list: writing 2 items over 5 sets items 5, 4 and 3 to
        // nothing. Nothing is pushed when the length is taken, so `table` is still right there.
        for (int rest = stack.Length(table); rest > index; --rest) {
            stack.PushNothing();
            stack.SetItem(place, rest);
        }
    }
    /// Judges by the first item.
    static Fit Fits(ScriptStack stack, int position) {
        if (stack.IsNothing(position)) return Fit::Converts;
        if (stack.KindOf(position) != ScriptStack::Kind::Table) return Fit::No;
        // An empty table has no item to judge by, so it converts to a list of any item type.
        if (stack.Length(position) == 0) return Fit::Converts;
        stack.GetItem(position, 1);
        const Fit fit = ScriptType<Item>::Fits(stack, -1);
        stack.Drop();
        return fit;
    }
    // Hands items 1 to the length to `visit`, in order, and drops each before fetching the next,
    // so `position` stays valid even if negative. Nothing gives no visits, and other kinds are an
    // error.
    template <class Visitor>
    static void ReadItems(ScriptStack stack, int position, Visitor&& visit) {
        if (stack.IsNothing(position)) return;
        if (stack.KindOf(position) != ScriptStack::Kind::Table) ThrowWrongKind(stack, position, "table");
        const int count = stack.Length(position);
        for (int i = 1; i <= count; ++i) {
            stack.GetItem(position, i);
            visit(ScriptType<Item>::Read(stack, -1));
            stack.Drop();
        }
    }
};

template <class T, class Allocator>
struct ScriptType<std::vector<T, Allocator>> : ScriptListType<std::vector<T, Allocator>> {
    static std::vector<T, Allocator> Read(ScriptStack stack, int position) {
        std::vector<T, Allocator> list;
        ScriptListType<std::vector<T, Allocator>>::ReadItems(stack, position,
                                                             [&](T item) { list.push_back(std::move(item)); });
        return list;
    }
};

template <class T, size_t kSize>
struct ScriptType<std::array<T, kSize>> : ScriptListType<std::array<T, kSize>> {
    static std::array<T, kSize> Read(ScriptStack stack, int position) {
        // The braces zero what a short table leaves open: two numbers read into an array of four
        // ints leave the last two at 0.
        std::array<T, kSize> list{};
        size_t index = 0;
        ScriptListType<std::array<T, kSize>>::ReadItems(stack, position, [&](T item) {
            // Surplus items are still read, but not kept: an array of 3 takes the first 3 of 5.
            if (index < kSize) list[index++] = std::move(item);
        });
        return list;
    }
};

/// Bytes cross like texts.
template <>
struct ScriptType<std::vector<uint8_t>> {
    using Bytes = std::vector<uint8_t>;
    static void Push(ScriptStack stack, const Bytes& bytes) {
        stack.PushText({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    }
    static Fit Fits(ScriptStack stack, int position) { return ScriptType<std::string_view>::Fits(stack, position); }
    static Bytes Read(ScriptStack stack, int position) {
        const std::string_view text = ScriptType<std::string_view>::Read(stack, position);
        return Bytes(text.begin(), text.end());
    }
};

/// Maps cross as tables, each time a new one.
template <class Map>
struct ScriptMapType {
    using Key = typename Map::key_type;
    using Value = typename Map::mapped_type;

    static void Push(ScriptStack stack, const Map& map) {
        stack.NewTable(0, static_cast<int>(map.size()));
        for (const auto& [key, value] : map) {
            ScriptType<Key>::Push(stack, key);
            ScriptType<Value>::Push(stack, value);
            // The key was pushed before the value, so the table now lies third from the top.
            stack.SetPair(-3);
        }
    }
    static Fit Fits(ScriptStack stack, int position) {
        if (stack.IsNothing(position)) return Fit::Converts;
        // Keys and values are not examined, so every table is an exact fit, whatever it holds.
        return stack.KindOf(position) == ScriptStack::Kind::Table ? Fit::Exact : Fit::No;
    }
    static Map Read(ScriptStack stack, int position) {
        Map map;
        if (Fits(stack, position) == Fit::No) ThrowWrongKind(stack, position, "table");
        if (stack.IsNothing(position)) return map;
        stack.PushNothing();
        // The walk's current key lies above the table, so a negative position moves by one.
        // NextPair replaces that key with the next key and its value.
        while (stack.NextPair(position < 0 ? position - 1 : position)) {
            stack.PushCopy(-2);  // Reading a number as text changes it, which would end the walk.
            // The stack ends with key, value, copied key. Keys that become equal when read, such
            // as 1 and '1' as texts, leave the value visited last.
            map.insert_or_assign(ScriptType<Key>::Read(stack, -1), ScriptType<Value>::Read(stack, -2));
            // Removes the copy and the value, leaving the original key for NextPair.
            stack.Drop(2);
        }
        return map;
    }
};

template <class... Parts>
struct ScriptType<std::map<Parts...>> : ScriptMapType<std::map<Parts...>> {};
template <class... Parts>
struct ScriptType<std::unordered_map<Parts...>> : ScriptMapType<std::unordered_map<Parts...>> {};

}  // namespace Quillory
