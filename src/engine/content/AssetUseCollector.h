#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// While it lives, hears of the asset paths in all fields that this thread reads, of whatever record.
class AssetUseCollector {
public:
    AssetUseCollector() : mOuter(std::exchange(sCurrent, this)) {}
    AssetUseCollector(const AssetUseCollector&) = delete;
    ~AssetUseCollector() { sCurrent = mOuter; }

    /// None without a collector.
    static std::vector<AssetUse>* Current() { return sCurrent ? &sCurrent->uses : nullptr; }

    std::vector<AssetUse> uses;

private:
    static inline thread_local AssetUseCollector* sCurrent = nullptr;
    AssetUseCollector* mOuter;
};

}  // namespace Quillory
