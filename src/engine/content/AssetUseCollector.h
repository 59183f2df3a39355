#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// While in scope, collects the asset paths of all fields that the current thread reads.
class AssetUseCollector {
public:
    AssetUseCollector() : mOuter(std::exchange(sCurrent, this)) {}
    AssetUseCollector(const AssetUseCollector&) = delete;
    ~AssetUseCollector() { sCurrent = mOuter; }

    /// Returns the list of the current collector, or null if there is none.
    static std::vector<AssetUse>* Current() { return sCurrent ? &sCurrent->uses : nullptr; }

    std::vector<AssetUse> uses;

private:
    static inline thread_local AssetUseCollector* sCurrent = nullptr;
    AssetUseCollector* mOuter;
};

}  // namespace Quillory
