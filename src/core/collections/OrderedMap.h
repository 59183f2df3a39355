#pragma once

#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Quillory {

/// A map with string keys that is iterated in insertion order.
template <class Value>
class OrderedMap {
public:
    using Entry = std::pair<std::string, Value>;
    using value_type = Entry;
    using const_iterator = typename std::vector<Entry>::const_iterator;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<Entry> entries) {
        for (const auto& [key, value] : entries) (*this)[key] = value;
    }

    Value& operator[](const std::string& key) {
        const auto [found, isNew] = mIndices.try_emplace(key, mEntries.size());
        if (isNew) mEntries.emplace_back(key, Value());
        return mEntries[found->second].second;
    }

    const Value* Find(const std::string& key) const {
        const auto found = mIndices.find(key);
        return found == mIndices.end() ? nullptr : &mEntries[found->second].second;
    }

    template <class Test>
    void RemoveIf(Test&& test) {
        if (std::erase_if(mEntries, test) == 0) return;
        mIndices.clear();
        for (size_t i = 0; i < mEntries.size(); ++i) mIndices[mEntries[i].first] = i;
    }

    void clear() {
        mEntries.clear();
        mIndices.clear();
    }
    bool empty() const { return mEntries.empty(); }
    size_t size() const { return mEntries.size(); }
    auto begin() const { return mEntries.begin(); }
    auto end() const { return mEntries.end(); }

private:
    std::vector<Entry> mEntries;
    std::unordered_map<std::string, size_t> mIndices;
};

}  // namespace Quillory
