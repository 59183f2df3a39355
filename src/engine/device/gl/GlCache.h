#pragma once

#include <cstddef>
#include <unordered_map>

#include "engine/base/LifeHandle.h"

namespace Quillory {

/// GPU copies of one type of asset. The destructor of `Copy` must
/// release its GPU memory.
template <class Copy>
class GlCache {
public:
    /// Returns the asset's copy. Creates an empty one if there is none.
    Copy& Of(const Tracked& asset) {
        auto found = mEntries.find(&asset);
        if (found != mEntries.end() && found->second.life == asset.GetLifeHandle()) return found->second.copy;
        mEntries.erase(&asset);
        Entry& entry = mEntries[&asset];
        entry.life = asset.GetLifeHandle();
        return entry.copy;
    }

    /// Deletes the copies of destroyed assets.
    void ReleaseDestroyed() {
        std::erase_if(mEntries, [](const auto& entry) { return !entry.second.life.Alive(); });
    }
    size_t Size() const { return mEntries.size(); }

private:
    struct Entry {
        LifeHandle life;
        Copy copy;
    };

    std::unordered_map<const Tracked*, Entry> mEntries;
};

}  // namespace Quillory
