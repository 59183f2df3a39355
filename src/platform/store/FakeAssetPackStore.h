#pragma once

#include <map>

#include "platform/store/AssetPacks.h"

namespace Quillory {

/// An app store for tests. Its packs are local folders, and the test decides when they arrive.
class FakeAssetPackStore final : public AssetPackStore {
public:
    struct Pack final : public AssetPackRequest {
        std::string folder;
        int64_t downloaded = 0;
        int64_t size = 0;
        bool done = false;
        /// Set this to make the download fail.
        std::string errorCode;

        int64_t DownloadedBytes() const override { return downloaded; }
        int64_t Size() const override { return size; }
        bool IsDone() const override { return done; }
        bool Failed() const override { return done && !errorCode.empty(); }
        std::string ErrorCode() const override { return errorCode; }
        std::string PathOf(const std::string& bundleName) const override { return folder + "/" + bundleName; }
    };

    /// Returns the pack with this name, creating it on first use.
    Pack& Of(const std::string& name) { return *Shared(name); }

    std::vector<std::shared_ptr<AssetPackRequest>> Retrieve(const std::vector<std::string>& packs) override {
        std::vector<std::shared_ptr<AssetPackRequest>> requests;
        for (const std::string& name : packs) requests.push_back(Shared(name));
        batches.push_back(packs);
        return requests;
    }

    std::vector<std::vector<std::string>> batches;

private:
    std::shared_ptr<Pack> Shared(const std::string& name) {
        auto& pack = mPacks[name];
        if (!pack) pack = std::make_shared<Pack>();
        return pack;
    }

    std::map<std::string, std::shared_ptr<Pack>> mPacks;
};

}  // namespace Quillory
