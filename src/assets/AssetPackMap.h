#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace Quillory {

class AssetPackRequest;

/// Finds the asset pack of a bundle by the prefix of the bundle's name. If several prefixes match, the one that was
/// added first wins.
class AssetPackMap {
public:
    struct Entry {
        std::string prefix;
        /// Request for the store to deliver the pack. Null if the pack was installed with the game.
        std::shared_ptr<AssetPackRequest> request;
    };

    /// Adds a prefix and its pack. If the prefix already exists, only replaces its pack.
    void Set(const std::string& prefix, std::shared_ptr<AssetPackRequest> request);
    /// Like `Set`, for a pack that was installed with the game.
    void SetInstalled(const std::string& prefix) { Set(prefix, nullptr); }

    /// Returns the pack that contains the bundle. Null if no pack does.
    const Entry* Find(const std::string& bundleName);
    /// Returns the bundle's name inside its pack.
    static std::string NameInPack(const Entry& entry, const std::string& bundleName);

private:
    std::vector<Entry> mEntries;
    /// Cached results of `Find`: indices into `mEntries`, or -1 if no pack contains the bundle.
    std::unordered_map<std::string, int> mEntryByBundle;
};

}  // namespace Quillory
