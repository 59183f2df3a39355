#pragma once

#include <memory>
#include <string>
#include <vector>

namespace Quillory {

/// The download of an asset pack (a set of bundles) from the app store.
class AssetPackRequest {
public:
    virtual ~AssetPackRequest() = default;

    virtual int64_t DownloadedBytes() const = 0;
    virtual int64_t Size() const = 0;
    /// Returns whether the download has finished or failed.
    virtual bool IsDone() const = 0;
    virtual bool Failed() const = 0;
    virtual std::string ErrorCode() const = 0;

    /// Returns the path of a bundle in a downloaded pack.
    virtual std::string PathOf(const std::string& bundleName) const = 0;
};

/// Delivers asset packs from the app store. Without a store, every request fails.
class AssetPackStore {
public:
    virtual ~AssetPackStore() = default;

    /// Requests packs. Returns one request per name, in the same order. Further calls for the same pack return the same
    /// request.
    virtual std::vector<std::shared_ptr<AssetPackRequest>> Retrieve(const std::vector<std::string>& packs);

    static AssetPackStore& Current();
    /// Replaces the store. The caller keeps ownership. Null restores the default, which fails every request.
    static void Use(AssetPackStore* store);
};

}  // namespace Quillory
