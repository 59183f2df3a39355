/*
 * Resolves a bundle name by scanning the prefixes in insertion order, and remembers hits and
 * misses until the next `Set`.
 */
#include "assets/AssetPackMap.h"

#include "core/strings/StringFunctions.h"

namespace Quillory {

void AssetPackMap::Set(const std::string& prefix, std::shared_ptr<AssetPackRequest> request) {
    mEntryByBundle.clear();
    const auto found =
        std::find_if(mEntries.begin(), mEntries.end(), [&](const Entry& e) { return e.prefix == prefix; });
    // An empty prefix is never added, because it would match every bundle name.
    if (found != mEntries.end()) found->request = std::move(request);
    else if (!prefix.empty()) mEntries.push_back({prefix, std::move(request)});
}

const AssetPackMap::Entry* AssetPackMap::Find(const std::string& bundleName) {
    // A name seen before skips the scan below, even if its cached result is -1.
    const auto [known, isNew] = mEntryByBundle.try_emplace(bundleName, -1);
    for (size_t i = 0; isNew && known->second < 0 && i < mEntries.size(); ++i) {
        if (bundleName.starts_with(mEntries[i].prefix)) known->second = static_cast<int>(i);
    }
    // Points into the vector, so a later `Set` that adds a prefix can invalidate it.
    return known->second < 0 ? nullptr : &mEntries[known->second];
}

std::string AssetPackMap::NameInPack(const Entry& entry, const std::string& bundleName) {
    return ReplaceAll(bundleName, entry.prefix, "");
}

}  // namespace Quillory
