#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace Quillory {

/// What a loop does with entries that are added while it is running: it visits them, too (`Join`), or leaves them for
/// the next loop (`Wait`).
enum class NewEntries { Join, Wait };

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

    /// Calls `visit` with a copy of each entry, so that `visit` may change the list in any way.
    template <class Visitor>
    void ForEach(NewEntries additions, Visitor&& visit) {
        const Iteration iteration(*this);
        const size_t end = mEntries.size();
        for (size_t i = 0; i < (additions == NewEntries::Join ? mEntries.size() : end); ++i) {
            if (!mEntries[i].present) continue;
            T value = mEntries[i].value;
            visit(value);
        }
    }

private:
    struct Entry {
        T value;
        bool present;
    };

    struct Iteration {
        explicit Iteration(StableList& owner) : list(owner) { ++list.mIterations; }
        ~Iteration() {
            if (--list.mIterations > 0 || !list.mHasRemoved) return;
            std::erase_if(list.mEntries, [](const Entry& entry) { return !entry.present; });
            list.mHasRemoved = false;
        }
        StableList& list;
    };

    std::vector<Entry> mEntries;
    int mIterations = 0;
    bool mHasRemoved = false;
};

}  // namespace Quillory
