#pragma once

#include <cstddef>
#include <unordered_map>

#include "engine/base/Life.h"

namespace Quillory {

/// The device's copies of one kind of asset. Each goes with its asset; its destructor releases what it holds.
template <class Copy>
class GlCache {
public:
    /// Made by its default constructor when there is none yet.
    Copy& Of(const Tracked& asset) {
        auto found = mEntries.find(&asset);
        if (found != mEntries.end() && found->second.life == asset.GetLife()) return found->second.copy;
        mEntries.erase(&asset);
        Entry& entry = mEntries[&asset];
        entry.life = asset.GetLife();
        return entry.copy;
    }

    void Sweep() {
        std::erase_if(mEntries, [](const auto& entry) { return !entry.second.life.Alive(); });
    }
    size_t Size() const { return mEntries.size(); }

private:
    struct Entry {
        Life life;
        Copy copy;
    };

    std::unordered_map<const Tracked*, Entry> mEntries;
};

}  // namespace Quillory
