#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Random.h"
#include "engine/math/Vector.h"

/// List operations for scripts.
namespace Quillory::Util {

inline std::vector<Vector2> NewList(Vector2 first, Vector2 second) {
    return {first, second};
}
inline std::vector<Vector2> ListToArray(const std::vector<Vector2>& list) {
    return list;
}

void ListAdd(std::vector<int64_t>& list, int64_t value);
void ListAdd(std::vector<std::string>& list, std::string_view value);

template <class T, class Value>
void RemoveFirst(std::vector<T>& list, const Value& value) {
    const auto found = std::find(list.begin(), list.end(), value);
    if (found != list.end()) list.erase(found);
}

/// Removes the first element that is equal to the value.
void ListRemove(std::vector<int64_t>& list, int64_t value);
void ListRemove(std::vector<std::string>& list, std::string_view value);

template <class T>
void ListClear(std::vector<T>& list) {
    list.clear();
}

/// Shuffles the list. All orders are equally likely.
template <class T>
void ListRandom(std::vector<T>& sources) {
    const auto count = static_cast<int32_t>(sources.size());
    for (int32_t i = 0; i < count; ++i) std::swap(sources[i], sources[Random::Range(i, count)]);
}

}  // namespace Quillory::Util
