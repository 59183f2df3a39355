#pragma once

#include <array>
#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

#include "core/lua/ScriptStack.h"
#include "engine/math/Numbers.h"

namespace Quillory {

/// How well a value suits a parameter; chooses between overloads.
enum class Fit { No, Converts, Exact };

/// Throws the message for a value of the wrong kind.
[[noreturn]] void ThrowWrongKind(ScriptStack stack, int position, const char* expected);

/// How a C++ type crosses. This general form is for classes, whose objects cross as handles: see `ScriptObject.h`.
template <class T>
struct ScriptType;

template <>
struct ScriptType<bool> {
    static void Push(ScriptStack stack, bool value) { stack.PushBool(value); }
    static Fit Fits(ScriptStack stack, int position) {
        if (stack.KindOf(position) == ScriptStack::Kind::Bool) return Fit::Exact;
        return stack.IsNothing(position) ? Fit::Converts : Fit::No;
    }
    static bool Read(ScriptStack stack, int position) {
        if (Fits(stack, position) == Fit::No) ThrowWrongKind(stack, position, "boolean");
        return stack.Bool(position);
    }
};

template <class T>
concept SmallNumber = std::is_arithmetic_v<T> && (std::is_floating_point_v<T> || sizeof(T) < 8);
template <class T>
concept LargeNumber = std::is_integral_v<T> && sizeof(T) == 8;

/// Whole numbers drop the fraction and stop at their limits.
template <class T>
T FromScriptNumber(double value) {
    if constexpr (std::is_enum_v<T>) {
        return static_cast<T>(ToInt(value));
    } else if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(value);
    } else {
        using Limits = std::numeric_limits<T>;
        if constexpr (sizeof(T) == 8) return static_cast<T>(ToLong(value));
        return static_cast<T>(std::clamp<int64_t>(ToLong(value), Limits::min(), Limits::max()));
    }
}

/// A script's numbers are exact up to 2^53 only, so 64-bit integers cross as their 8 bytes, lowest first.
std::string ToScriptBytes(uint64_t value);
uint64_t FromScriptBytes(std::string_view bytes);

template <SmallNumber T>
struct ScriptType<T> {
    static void Push(ScriptStack stack, T value) { stack.PushNumber(value); }
    static Fit Fits(ScriptStack stack, int position) {
        double value;
        if (!stack.Number(position, value)) return Fit::No;
        const bool whole = std::is_floating_point_v<T> || value == std::floor(value);
        return whole && stack.KindOf(position) == ScriptStack::Kind::Number ? Fit::Exact : Fit::Converts;
    }
    static T Read(ScriptStack stack, int position) {
        double value;
        if (!stack.Number(position, value)) ThrowWrongKind(stack, position, "number");
        return FromScriptNumber<T>(value);
    }
};

template <class T>
    requires std::is_enum_v<T>
struct ScriptType<T> {
    static void Push(ScriptStack stack, T value) { stack.PushNumber(static_cast<double>(value)); }
    static Fit Fits(ScriptStack stack, int position) { return ScriptType<int32_t>::Fits(stack, position); }
    static T Read(ScriptStack stack, int position) {
        return static_cast<T>(ScriptType<int32_t>::Read(stack, position));
    }
};

/// Small numbers are taken too.
template <LargeNumber T>
struct ScriptType<T> {
    static void Push(ScriptStack stack, T value) { stack.PushText(ToScriptBytes(static_cast<uint64_t>(value))); }
    static Fit Fits(ScriptStack stack, int position) {
        if (stack.KindOf(position) == ScriptStack::Kind::Number) return Fit::Converts;
        std::string_view bytes;
        return stack.Text(position, bytes) && bytes.size() == 8 ? Fit::Exact : Fit::No;
    }
    static T Read(ScriptStack stack, int position) {
        double number = 0;
        std::string_view bytes;
        if (stack.KindOf(position) == ScriptStack::Kind::Number) {
            stack.Number(position, number);
            return FromScriptNumber<T>(number);
        }
        if (!stack.Text(position, bytes) || bytes.size() != 8) {
            ThrowWrongKind(stack, position, "64-bit value (8 bytes)");
        }
        return static_cast<T>(FromScriptBytes(bytes));
    }
};

/// Texts and byte strings. Nothing reads as the empty text.
template <>
struct ScriptType<std::string_view> {
    static void Push(ScriptStack stack, std::string_view value) { stack.PushText(value); }
    static Fit Fits(ScriptStack stack, int position) {
        const auto kind = stack.KindOf(position);
        if (kind == ScriptStack::Kind::Text) return Fit::Exact;
        return kind == ScriptStack::Kind::Number || stack.IsNothing(position) ? Fit::Converts : Fit::No;
    }
    static std::string_view Read(ScriptStack stack, int position) {
        std::string_view text;
        if (!stack.Text(position, text) && !stack.IsNothing(position)) ThrowWrongKind(stack, position, "text");
        return text;
    }
};

template <>
struct ScriptType<std::string> : ScriptType<std::string_view> {
    static std::string Read(ScriptStack stack, int position) {
        return std::string(ScriptType<std::string_view>::Read(stack, position));
    }
};

template <>
struct ScriptType<const char*> : ScriptType<std::string_view> {
    static void Push(ScriptStack stack, const char* value) { value ? stack.PushText(value) : stack.PushNothing(); }
    static const char* Read(ScriptStack stack, int position) {
        return ScriptType<std::string_view>::Read(stack, position).data();
    }
};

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
        const int place = table < 0 ? table - 1 : table;
        int index = 0;
        for (const Item& item : list) {
            ScriptType<Item>::Push(stack, item);
            stack.SetItem(place, ++index);
        }
        for (int rest = stack.Length(table); rest > index; --rest) {
            stack.PushNothing();
            stack.SetItem(place, rest);
        }
    }
    /// Judges by the first item.
    static Fit Fits(ScriptStack stack, int position) {
        if (stack.IsNothing(position)) return Fit::Converts;
        if (stack.KindOf(position) != ScriptStack::Kind::Table) return Fit::No;
        if (stack.Length(position) == 0) return Fit::Converts;
        stack.GetItem(position, 1);
        const Fit fit = ScriptType<Item>::Fits(stack, -1);
        stack.Drop();
        return fit;
    }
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
        std::array<T, kSize> list{};
        size_t index = 0;
        ScriptListType<std::array<T, kSize>>::ReadItems(stack, position, [&](T item) {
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
            stack.SetPair(-3);
        }
    }
    static Fit Fits(ScriptStack stack, int position) {
        if (stack.IsNothing(position)) return Fit::Converts;
        return stack.KindOf(position) == ScriptStack::Kind::Table ? Fit::Exact : Fit::No;
    }
    static Map Read(ScriptStack stack, int position) {
        Map map;
        if (Fits(stack, position) == Fit::No) ThrowWrongKind(stack, position, "table");
        if (stack.IsNothing(position)) return map;
        stack.PushNothing();
        while (stack.NextPair(position < 0 ? position - 1 : position)) {
            stack.PushCopy(-2);  // Reading a number as text changes it, which would end the walk.
            map.insert_or_assign(ScriptType<Key>::Read(stack, -1), ScriptType<Value>::Read(stack, -2));
            stack.Drop(2);
        }
        return map;
    }
};

template <class Key, class Value>
struct ScriptType<std::map<Key, Value>> : ScriptMapType<std::map<Key, Value>> {};
template <class Key, class Value>
struct ScriptType<std::unordered_map<Key, Value>> : ScriptMapType<std::unordered_map<Key, Value>> {};

}  // namespace Quillory
