#pragma once

#include <algorithm>
#include <vector>

namespace Quillory {

/// Returns the entry for a level, starting with level 1. Levels outside the list are clamped. Null if the list is
/// empty.
template <class T>
const T* EntryForLevel(const std::vector<T>& entries, int level) {
    if (entries.empty()) return nullptr;
    return &entries[std::min(static_cast<size_t>(std::max(level, 1)), entries.size()) - 1];
}

}  // namespace Quillory
