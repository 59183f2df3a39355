#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace Quillory {

class AssetPackRequest;

/// Which pack holds a bundle, told by the start of its name. The prefix that was set first wins.
class AssetPackMap {
public:
    struct Entry {
        std::string prefix;
        /// The delivery of the pack; none for a pack that was installed with the game.
        std::shared_ptr<AssetPackRequest> request;
    };

    /// Sets the pack of a prefix. A prefix that is there already keeps its place.
    void Set(const std::string& prefix, std::shared_ptr<AssetPackRequest> request);

    /// The pack that holds a bundle; none for a bundle outside the packs.
    const Entry* Find(const std::string& bundleName);
    /// The name of a bundle inside its pack.
    static std::string NameInPack(const Entry& entry, const std::string& bundleName);

private:
    std::vector<Entry> mEntries;
    /// What `Find` answered for each bundle, as an index of the entries; -1 for none.
    std::unordered_map<std::string, int> mKnown;
};

}  // namespace Quillory
