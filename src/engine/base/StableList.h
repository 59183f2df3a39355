#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace Quillory {

/// What happens to an entry that is added while the list is walked.
enum class Additions { Join, Wait };

/// A list that may change while it is walked: what is removed is never visited again, and leaves a hole until the
/// outermost walk ends.
template <class T>
class StableList {
public:
    void Reserve(size_t count) { mEntries.reserve(count); }

    void Add(T value) { mEntries.push_back({std::move(value), true}); }

    /// Takes out the first equal entry.
    template <class Key>
    bool Remove(const Key& value) {
        return RemoveFirst([&](const T& entry) { return entry == value; });
    }

    template <class Test>
    bool RemoveFirst(Test&& test) {
        const auto found = std::find_if(mEntries.begin(), mEntries.end(),
                                        [&](const Entry& entry) { return entry.present && test(entry.value); });
        if (found == mEntries.end()) return false;
        if (mWalks == 0) {
            mEntries.erase(found);
        } else {
            found->present = false;
            mHoles = true;
        }
        return true;
    }

    void Clear() {
        if (mWalks == 0) return mEntries.clear();
        for (Entry& entry : mEntries) entry.present = false;
        mHoles = true;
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

    /// Calls the visitor with a copy of each entry, so that it may change the list as it likes.
    template <class Visitor>
    void Walk(Additions additions, Visitor&& visit) {
        const Walking walking(*this);
        const size_t end = mEntries.size();
        for (size_t i = 0; i < (additions == Additions::Join ? mEntries.size() : end); ++i) {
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

    struct Walking {
        explicit Walking(StableList& owner) : list(owner) { ++list.mWalks; }
        ~Walking() {
            if (--list.mWalks > 0 || !list.mHoles) return;
            std::erase_if(list.mEntries, [](const Entry& entry) { return !entry.present; });
            list.mHoles = false;
        }
        StableList& list;
    };

    std::vector<Entry> mEntries;
    int mWalks = 0;
    bool mHoles = false;
};

}  // namespace Quillory
