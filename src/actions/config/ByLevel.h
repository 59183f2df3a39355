#pragma once

#include <algorithm>
#include <vector>

namespace Quillory {

/// The entry for a level that counts from 1: the first below that, the last beyond the list. None of an empty list.
template <class T>
const T* EntryOfLevel(const std::vector<T>& entries, int level) {
    if (entries.empty()) return nullptr;
    return &entries[std::min(static_cast<size_t>(std::max(level, 1)), entries.size()) - 1];
}

}  // namespace Quillory
