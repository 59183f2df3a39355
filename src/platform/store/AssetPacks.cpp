#include "platform/store/AssetPacks.h"

#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

class UnavailablePack final : public AssetPackRequest {
public:
    int64_t DownloadedBytes() const override { return 0; }
    int64_t Size() const override { return 0; }
    bool IsDone() const override { return true; }
    bool Failed() const override { return true; }
    std::string ErrorCode() const override { return "NoStore"; }
    std::string PathOf(const std::string&) const override { return {}; }
};

struct StoreState {
    AssetPackStore none;
    AssetPackStore* current = &none;
};

}  // namespace

std::vector<std::shared_ptr<AssetPackRequest>> AssetPackStore::Retrieve(const std::vector<std::string>& packs) {
    return std::vector<std::shared_ptr<AssetPackRequest>>(packs.size(), std::make_shared<UnavailablePack>());
}

AssetPackStore& AssetPackStore::Current() {
    return *Runtime::State<StoreState>().current;
}

void AssetPackStore::Use(AssetPackStore* store) {
    StoreState& state = Runtime::State<StoreState>();
    state.current = store ? store : &state.none;
}

}  // namespace Quillory
