/*
 * Logs the first call for each operation name and ignores repeats, using a set kept in the state
 * of `Runtime`.
 */
#include "engine/base/NotBuiltYet.h"

#include <functional>
#include <set>
#include <string>

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

struct MissedOperations {
    // `std::less<>` lets `contains` search for a `string_view` without creating a string.
    std::set<std::string, std::less<>> told;
};

}  // namespace

void NotBuiltYet(std::string_view operation) {
    auto& told = Runtime::State<MissedOperations>().told;
    if (told.contains(operation)) return;
    told.emplace(operation);
    Debug::Log("{0} is not built yet", operation);
}

}  // namespace Quillory
