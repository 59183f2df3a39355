#pragma once

#include <memory>
#include <string>
#include <vector>

namespace Quillory {

/// The delivery of one pack of bundles by the application's store.
class AssetPackRequest {
public:
    virtual ~AssetPackRequest() = default;

    virtual int64_t DownloadedBytes() const = 0;
    virtual int64_t Size() const = 0;
    /// Whether the pack was delivered or has failed.
    virtual bool IsDone() const = 0;
    virtual bool Failed() const = 0;
    virtual std::string ErrorCode() const = 0;

    /// The file of a bundle of a delivered pack.
    virtual std::string PathOf(const std::string& bundleName) const = 0;
};

/// The application's store, as far as it delivers packs. Without one every request fails.
class AssetPackStore {
public:
    virtual ~AssetPackStore() = default;

    /// Asks for packs: one request a name, in their order; the same one for the same pack.
    virtual std::vector<std::shared_ptr<AssetPackRequest>> Retrieve(const std::vector<std::string>& packs);

    static AssetPackStore& Current();
    /// Puts in a store, which the caller keeps. Null brings back the default, where every request fails.
    static void Use(AssetPackStore* store);
};

}  // namespace Quillory
