#pragma once

#include "engine/content/AssetUseCollector.h"

namespace Quillory {

/// Reads a value. If any part of it is invalid, throws `Error` instead of skipping that part.
template <class T>
T ReadStrictly(const Json& json, const std::string& location) {
    std::vector<std::string> errors;
    FieldContext context{.location = location, .errors = &errors, .assets = AssetUseCollector::Current()};
    T value{};
    if (!FieldValue<T>::Read(json, value, context)) context.ReportError("invalid value");
    if (!errors.empty()) throw Error(errors.front());
    return value;
}

/// Throws `Error` if the text isn't valid JSON.
Json ParseStrictly(std::string_view text);
/// Returns the members of an object in their stored order, or an empty list for null. Throws `Error` for any other
/// value.
const Json::Members& MembersOf(const Json& json, const std::string& location);
/// Returns `seconds` if it is between 0 and one day, otherwise throws `Error`.
float CheckedSeconds(float seconds, const std::string& location);

}  // namespace Quillory
