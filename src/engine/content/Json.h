#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Quillory {

/// A JSON value as a tree. Members keep their order, so that a file survives a load and a save.
struct Json {
    using List = std::vector<Json>;
    using Members = std::vector<std::pair<std::string, Json>>;

    std::variant<std::monostate, bool, int64_t, double, std::string, List, Members> value;

    Json() = default;
    template <class T>
        requires(!std::is_same_v<std::decay_t<T>, Json>)
    Json(T&& from) : value(std::forward<T>(from)) {}

    bool operator==(const Json&) const = default;

    /// Nothing, with the line and the reason in `error`, when the text is broken or nested deeper than 200.
    static std::optional<Json> Parse(std::string_view text, std::string& error);
    std::string Print() const;

    /// None when this is no object or has no such member.
    const Json* Find(std::string_view name) const;
    bool IsNull() const { return value.index() == 0; }
    const Members* Object() const { return std::get_if<Members>(&value); }
    const List* Array() const { return std::get_if<List>(&value); }
    const std::string* Text() const { return std::get_if<std::string>(&value); }
    std::optional<double> Number() const;
};

}  // namespace Quillory
