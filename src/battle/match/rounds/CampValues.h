#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace Quillory {

/// A number for each camp, in the order in which the camps were first set. Events are raised in this order, and in a
/// tie the earlier camp wins.
class CampValues {
public:
    struct Entry {
        int32_t camp;
        int32_t value;
    };

    void Set(int32_t camp, int32_t value) {
        const auto found = std::ranges::find(mEntries, camp, &Entry::camp);
        if (found == mEntries.end()) mEntries.push_back({camp, value});
        else found->value = value;
    }
    bool Contains(int32_t camp) const { return std::ranges::find(mEntries, camp, &Entry::camp) != end(); }
    /// Returns the value that was set for the camp, or 0.
    int32_t Of(int32_t camp) const {
        const auto found = std::ranges::find(mEntries, camp, &Entry::camp);
        return found == end() ? 0 : found->value;
    }

    std::vector<Entry>::const_iterator begin() const { return mEntries.begin(); }
    std::vector<Entry>::const_iterator end() const { return mEntries.end(); }
    size_t size() const { return mEntries.size(); }

private:
    std::vector<Entry> mEntries;
};

}  // namespace Quillory
