/*
 * Turns invalid input into an `Error`, so that callers only get usable values back; errors about a
 * value start with its location.
 */
#include "engine/animation/StrictRead.h"

namespace Quillory {

Json ParseStrictly(std::string_view text) {
    std::string error;
    std::optional<Json> json = Json::Parse(text, error);
    if (!json) throw Error(error);
    return std::move(*json);
}

const Json::Members& MembersOf(const Json& json, const std::string& location) {
    static const Json::Members none;
    if (json.IsNull()) return none;
    if (!json.Object()) throw Error(location + ": must be an object");
    return *json.Object();
}

float CheckedSeconds(float seconds, const std::string& location) {
    // The negated condition also rejects NaN, for which both comparisons are false.
    if (!(seconds >= 0 && seconds <= 86'400)) throw Error(location + ": must be a time from 0 to 86400 seconds");
    return seconds;
}

}  // namespace Quillory
