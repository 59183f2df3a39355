/*
 * Turns an XML row of the window table into a `WndProf` and exposes its fields to scripts. `Read`
 * takes the required attributes first, then passes the optional fields to `ReadField`, where the
 * field's type selects the `Parse` overload. An absent optional attribute keeps the default from
 * the struct, while a `Parse` that returns false becomes an `Error`.
 */
#include "ui/framework/windows/WndProf.h"

#include <pugixml.hpp>

#include "core/lua/binding/ScriptExport.h"
#include "core/strings/ParseNumber.h"
#include "engine/base/Error.h"

namespace Quillory {

namespace {

bool Parse(std::string_view text, std::string& value) {
    value = text;
    return true;
}

// On failure the value becomes 0, so callers must check the result to tell it from a real 0.
bool Parse(std::string_view text, int32_t& value) {
    const auto number = ParseInteger<int32_t>(text);
    value = number.value_or(0);
    return number.has_value();
}

// Ignores ASCII case and surrounding whitespace, so " TRUE " is true. Other words, such as "1" or
// an empty text, are rejected.
bool Parse(std::string_view text, bool& value) {
    std::string word(Trim(text));
    std::ranges::transform(word, word.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c; });
    value = word == "true";
    return value || word == "false";
}

/// Parses an enum member from its name or its number.
template <class Enum>
bool ParseMember(std::string_view text, std::initializer_list<std::string_view> names, Enum& value) {
    // The index of a name becomes the enum value: "Hint" is at index 2 of the window types, so
    // "Hint" and "2" give the same member. Names must match exactly. Text that is neither a name
    // nor a number becomes -1, which the range check rejects without changing `value`.
    const auto name = std::ranges::find(names, text);
    const auto number = name != names.end() ? name - names.begin() : ParseInteger<int32_t>(text).value_or(-1);
    if (number < 0 || number >= std::ssize(names)) return false;
    value = Enum(number);
    return true;
}

// The names must stay in the order in which `WindowType` declares its members, counting from 0.
bool Parse(std::string_view text, WindowType& value) {
    return ParseMember(text, {"Normal", "Fixed", "Hint", "Tutorial", "FullScreenMask", "Notice", "MaxWindowType"},
                       value);
}

bool Parse(std::string_view text, WindowShowMode& value) {
    return ParseMember(text, {"Normal", "HideOther"}, value);
}

// The overloads for strings, numbers and booleans must be declared above this template, since
// argument-dependent lookup doesn't search this namespace for their types.
template <class T>
void ReadField(const pugi::xml_node& row, const char* name, T& field) {
    const pugi::xml_attribute attribute = row.attribute(name);
    if (attribute && !Parse(attribute.value(), field)) {
        throw Error(Format("\"{0}\" is no {1} of a window", attribute.value(), name));
    }
}

// Only a missing attribute is an error; an empty one is returned as an empty string. If the name
// itself is missing, the message shows an empty window name.
std::string Required(const pugi::xml_node& row, const char* name) {
    const pugi::xml_attribute attribute = row.attribute(name);
    if (!attribute) throw Error(Format("the window \"{0}\" has no {1}", row.attribute("name").value(), name));
    return attribute.value();
}

}  // namespace

WndProf WndProf::Read(const pugi::xml_node& row) {
    // Filled by position, so this order must match the first three fields of the struct. All are
    // strings, so a swap would still compile.
    WndProf prof{Required(row, "name"), Required(row, "type"), Required(row, "prefab")};
    ReadField(row, "showMode", prof.showMode);
    ReadField(row, "wndType", prof.wndType);
    ReadField(row, "sortingOrder", prof.sortingOrder);
    ReadField(row, "popSound", prof.popSound);
    ReadField(row, "Async", prof.Async);
    ReadField(row, "outScreen", prof.outScreen);
    prof.preload = bool(row.attribute("preload"));  // Set by any value, even "false".
    ReadField(row, "blur", prof.blur);
    ReadField(row, "stack", prof.stack);
    ReadField(row, "funcValue", prof.funcValue);
    ReadField(row, "ignoreFuncValue", prof.ignoreFuncValue);
    ReadField(row, "renderOutsideSafeArea", prof.renderOutsideSafeArea);
    return prof;
}

SCRIPT_CLASS(WndProf) {
    exports.Property<&WndProf::name>();
    exports.Property<&WndProf::type>();
    exports.Property<&WndProf::prefab>();
    exports.Property<&WndProf::showMode>();
    exports.Property<&WndProf::wndType>();
    exports.Property<&WndProf::sortingOrder>();
    exports.Property<&WndProf::popSound>();
    exports.Property<&WndProf::Async>();
    exports.Property<&WndProf::outScreen>();
    exports.Property<&WndProf::preload>();
    exports.Property<&WndProf::blur>();
    exports.Property<&WndProf::stack>();
    exports.Property<&WndProf::funcValue>();
    exports.Property<&WndProf::ignoreFuncValue>();
    exports.Property<&WndProf::renderOutsideSafeArea>();
}

}  // namespace Quillory
