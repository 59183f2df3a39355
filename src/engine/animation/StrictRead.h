#pragma once

#include "engine/content/AssetUseCollector.h"

namespace Quillory {

/// For files that are taken whole or not at all: throws `Error` with the first thing that does not fit.
template <class T>
T ReadStrictly(const Json& json, const std::string& place) {
    std::vector<std::string> complaints;
    FieldContext context{.place = place, .complaints = &complaints, .assets = AssetUseCollector::Current()};
    T value{};
    if (!FieldValue<T>::Read(json, value, context)) context.Complain("the value does not fit");
    if (!complaints.empty()) throw Error(complaints.front());
    return value;
}

/// These throw `Error` too.
Json ParseStrictly(std::string_view text);
/// The members of an object in their order; null has none.
const Json::Members& MembersOf(const Json& json, const std::string& place);
/// A time or a length: from 0 to a day.
float CheckedSeconds(float seconds, const std::string& place);

}  // namespace Quillory
