#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace Quillory {

/// A list that may be changed during a loop. Removed entries are never visited again, but keep their slot until the
/// outermost loop ends.
template <class T>
class StableList {
public:
    void Reserve(size_t count) { mEntries.reserve(count); }

    void Add(T value) { mEntries.push_back({std::move(value), true}); }

    /// Removes the first entry that equals `value`. Returns false if there is none.
    template <class Key>
    bool Remove(const Key& value) {
        return RemoveFirst([&](const T& entry) { return entry == value; });
    }

    template <class Test>
    bool RemoveFirst(Test&& test) {
        const auto found = std::find_if(mEntries.begin(), mEntries.end(),
                                        [&](const Entry& entry) { return entry.present && test(entry.value); });
        if (found == mEntries.end()) return false;
        if (mIterations == 0) {
            mEntries.erase(found);
        } else {
            found->present = false;
            mHasRemoved = true;
        }
        return true;
    }

    /// Removes all entries for which `test` returns true.
    template <class Test>
    void RemoveAll(Test&& test) {
        while (RemoveFirst(test)) continue;
    }

    void Clear() {
        if (mIterations == 0) return mEntries.clear();
        for (Entry& entry : mEntries) entry.present = false;
        mHasRemoved = true;
    }

    template <class Test>
    T* Find(Test&& test) {
        for (Entry& entry : mEntries) {
            if (entry.present && test(entry.value)) return &entry.value;
        }
        return nullptr;
    }

    template <class Key>
    bool Contains(const Key& value) const {
        return std::any_of(mEntries.begin(), mEntries.end(),
                           [&](const Entry& entry) { return entry.present && entry.value == value; });
    }

    size_t Count() const {
        return std::count_if(mEntries.begin(), mEntries.end(), [](const Entry& entry) { return entry.present; });
    }
    bool Empty() const { return Count() == 0; }

    /// Calls `visit` with a copy of each entry. `visit` may change the list in any way: removed entries are skipped,
    /// and entries that it adds are left for the next loop.
    template <class Visitor>
    void ForEach(Visitor&& visit) {
        // From here on, removed entries are only marked, so the positions of the others stay the same.
        const Iteration iteration(*this);
        const size_t end = mEntries.size();
        for (size_t i = 0; i < end; ++i) Visit(i, visit);
    }

    /// Same as `ForEach`, but also visits the entries that `visit` adds.
    template <class Visitor>
    void ForEachIncludingNew(Visitor&& visit) {
        const Iteration iteration(*this);
        for (size_t i = 0; i < mEntries.size(); ++i) Visit(i, visit);
    }

private:
    struct Entry {
        T value;
        /// False if the entry was removed during a loop.
        bool present;
    };

    /// Exists while a loop is running. When the outermost loop ends, erases the entries that were removed.
    struct Iteration {
        explicit Iteration(StableList& owner) : list(owner) { ++list.mIterations; }
        ~Iteration() {
            if (--list.mIterations > 0 || !list.mHasRemoved) return;
            std::erase_if(list.mEntries, [](const Entry& entry) { return !entry.present; });
            list.mHasRemoved = false;
        }
        StableList& list;
    };

    template <class Visitor>
    void Visit(size_t index, Visitor& visit) {
        if (!mEntries[index].present) return;
        // If `visit` adds entries, `mEntries` may move to other memory. The copy stays valid.
        T value = mEntries[index].value;
        visit(value);
    }

    std::vector<Entry> mEntries;
    int mIterations = 0;
    bool mHasRemoved = false;
};

}  // namespace Quillory
