#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Quillory {

/// A JSON value as a tree. Members keep their order when a file is loaded and saved; comments in the file are lost.
struct Json {
    using List = std::vector<Json>;
    using Members = std::vector<std::pair<std::string, Json>>;

    std::variant<std::monostate, bool, int64_t, double, std::string, List, Members> value;

    Json() = default;
    template <class T>
        requires(!std::is_same_v<std::decay_t<T>, Json>)
    Json(T&& from) : value(std::forward<T>(from)) {}

    bool operator==(const Json&) const = default;

    /// Returns nothing if the text is malformed or nested more than 200 levels deep. `error` then contains the line and
    /// the reason.
    static std::optional<Json> Parse(std::string_view text, std::string& error);
    std::string Print() const;

    /// Returns null if this isn't an object or has no such member.
    const Json* Find(std::string_view name) const;
    bool IsNull() const { return value.index() == 0; }
    const Members* Object() const { return std::get_if<Members>(&value); }
    const List* Array() const { return std::get_if<List>(&value); }
    const std::string* Text() const { return std::get_if<std::string>(&value); }
    std::optional<double> Number() const;
};

}  // namespace Quillory
