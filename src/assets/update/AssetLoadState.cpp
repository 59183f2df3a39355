#include "assets/AssetPackRules.h"
#include "assets/Bundles.h"
#include "assets/update/ResUpdateManager.h"
#include "assets/update/StateManagerSingle.h"
#include "assets/update/VersionUpdateUtil.h"
#include "core/managers/AppParams.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/time/Time.h"
#include "platform/store/AssetPacks.h"
#include "platform/telemetry/DataPostManager.h"

namespace Quillory {

namespace {

constexpr double kSpeedSeconds = 0.3;

/// Downloads the asset packs from the store.
class AssetLoadState final : public IState {
    using Requests = std::vector<std::shared_ptr<AssetPackRequest>>;
    /// The packs to download, in the order of "AssetsPackRules.txt". Each entry contains the prefix of the bundles'
    /// names, and the name of their pack.
    using PackList = std::vector<std::pair<std::string, std::string>>;

    void Enter() override { ResUpdateManager::Current().StartCoroutine(LoadAssetPackInfo()); }

    Routine LoadAssetPackInfo();
    Routine ShowProgress(const Requests requests);
    static PackList SelectPacks(std::string_view rules, AssetPackMap& packs);
    static bool StorePacks(const PackList& packsToLoad, const Requests& requests, AssetPackMap packs);
    void ShowSpeed();
    static void End(bool success);

    int64_t bytesDownloaded = 0;
    int64_t totalBytesToDownload = 0;
    double LastTime = 0;
    int64_t lastFileLength = 0;
};

void Post(const char* tag, EventProperties* properties = nullptr) {
    DataPostManager::sharedInstance().PostData(FDT_DOWNLOAD_ASSET_PACKS, tag, properties);
}

void AssetLoadState::End(bool success) {
    if (success) return ResUpdateManager::CheckVersions();
    VersionUpdateUtil::Get().ErrorTips = "Asset Pack 加载失败，请重新加载";
    GoTo(StateEnum::AssetLoadErrorState);
}

/// Returns the packs to download. Adds the packs that were installed with the game to `packs`.
AssetLoadState::PackList AssetLoadState::SelectPacks(std::string_view rules, AssetPackMap& packs) {
    PackList packsToLoad;
    for (const AssetPackRule& rule : AssetPackRule::Parse(rules)) {
        const auto existing = std::find_if(packsToLoad.begin(), packsToLoad.end(),
                                           [&](const auto& own) { return own.first == rule.prefix; });
        if (rule.installTime) {
            packs.Set(rule.prefix, nullptr);
        } else if (existing != packsToLoad.end()) {
            existing->second = rule.pack;
        } else {
            packsToLoad.emplace_back(rule.prefix, rule.pack);
        }
    }
    return packsToLoad;
}

bool AssetLoadState::StorePacks(const PackList& packsToLoad, const Requests& requests, AssetPackMap packs) {
    EventProperties properties;
    bool success = requests.size() == packsToLoad.size();
    for (size_t i = 0; i < packsToLoad.size() && i < requests.size(); ++i) {
        packs.Set(packsToLoad[i].first, requests[i]);
        if (!requests[i]->Failed()) continue;
        success = false;
        properties[packsToLoad[i].second] = requests[i]->ErrorCode();
    }
    Bundles::AssetPackDic(std::move(packs));
    properties["LoadCompleted"] = success;
    Post("LoadEnd", &properties);
    return success;
}

Routine AssetLoadState::LoadAssetPackInfo() {
    if (!AppParams::BuildAppBundle) co_return;
    Post("LoadStart");
    const std::string path = Folders::StreamingAssets() + "/AssetsPackRules.txt";
    const std::optional<std::string> rules = Files::Read(path);
    // If the file is missing, there are no packs. If it can't be read, that is an error.
    if (!rules && Files::Exists(path)) {
        co_return End(false);
    }
    AssetPackMap packs = Bundles::AssetPackDic();
    const PackList packsToLoad = SelectPacks(rules.value_or(""), packs);
    if (packsToLoad.empty()) {
        Bundles::AssetPackDic(std::move(packs));
        Post("LoadNull");
        co_return End(true);
    }
    std::vector<std::string> names;
    for (const auto& [prefix, pack] : packsToLoad) names.push_back(pack);
    const Requests requests = AssetPackStore::Current().Retrieve(names);
    co_await ResUpdateManager::Current().StartCoroutine(ShowProgress(requests));
    End(StorePacks(packsToLoad, requests, std::move(packs)));
}

Routine AssetLoadState::ShowProgress(const Requests requests) {
    while (!std::all_of(requests.begin(), requests.end(), [](const auto& request) { return request->IsDone(); })) {
        bytesDownloaded = 0;
        totalBytesToDownload = 1;
        for (const auto& request : requests) {
            bytesDownloaded += request->DownloadedBytes();
            totalBytesToDownload += request->Size();
        }
        if (Time::UnscaledNow() - LastTime >= kSpeedSeconds && bytesDownloaded != lastFileLength) ShowSpeed();
        const double part = static_cast<double>(bytesDownloaded) / static_cast<double>(totalBytesToDownload);
        ResUpdateManager::Window().SetPercent(static_cast<float>(part));
        co_await NextFrame{};
    }
}

void AssetLoadState::ShowSpeed() {
    const double now = Time::UnscaledNow();
    const double speed = static_cast<double>((bytesDownloaded - lastFileLength) / 1024) / (now - LastTime);
    lastFileLength = bytesDownloaded;
    LastTime = now;
    ResUpdateManager::Window().ShowDownload(speed, bytesDownloaded, totalBytesToDownload);
}

REGISTER_STATE(AssetLoadState, AssetLoadState)

}  // namespace

}  // namespace Quillory
