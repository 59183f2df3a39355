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

/// Minimum time in seconds between two updates of the displayed speed.
constexpr double kSpeedSeconds = 0.3;

/// Downloads the asset packs from the store.
class AssetLoadState final : public IState {
    using Requests = std::vector<std::shared_ptr<AssetPackRequest>>;
    /// The packs to download, in the order of "AssetsPackRules.txt".
    using PackList = std::vector<AssetPackRule>;

    void Enter() override { ResUpdateManager::Current().StartCoroutine(LoadAssetPackInfo()); }

    Routine LoadAssetPackInfo();
    Routine ShowProgress(const Requests requests);
    static PackList PacksToDownload(std::span<const AssetPackRule> rules);
    static bool StorePacks(const PackList& packsToLoad, const Requests& requests, AssetPackMap packs);
    void MeasureSpeed();
    static void Fail();

    int64_t bytesDownloaded = 0;
    int64_t totalBytesToDownload = 0;
    /// Time at which `MeasureSpeed` was last called.
    double LastTime = 0;
    /// Despite its name, the value of `bytesDownloaded` when `MeasureSpeed` was last called.
    int64_t lastFileLength = 0;
};

void Post(const char* tag, EventProperties* properties = nullptr) {
    DataPostManager::sharedInstance().PostData(FDT_DOWNLOAD_ASSET_PACKS, tag, properties);
}

/// Shows an error. When the player confirms it, this state starts again.
void AssetLoadState::Fail() {
    VersionUpdateUtil::Get().ErrorTips = "Asset Pack 加载失败，请重新加载";
    GoTo(StateEnum::AssetLoadErrorState);
}

/// Returns the known packs, and those that were installed with the game.
AssetPackMap InstalledPacks(std::span<const AssetPackRule> rules) {
    AssetPackMap packs = Bundles::AssetPackDic();
    for (const AssetPackRule& rule : rules) {
        if (rule.installTime) packs.SetInstalled(rule.prefix);
    }
    return packs;
}

/// Returns the packs that weren't installed with the game. If several of them have the same prefix, the last one
/// applies.
AssetLoadState::PackList AssetLoadState::PacksToDownload(std::span<const AssetPackRule> rules) {
    PackList packsToLoad;
    for (const AssetPackRule& rule : rules) {
        if (rule.installTime) continue;
        const auto existing = std::ranges::find(packsToLoad, rule.prefix, &AssetPackRule::prefix);
        if (existing != packsToLoad.end()) existing->pack = rule.pack;
        else packsToLoad.push_back(rule);
    }
    return packsToLoad;
}

/// Tells `Bundles` where to find the files of each pack, and reports the packs whose download has failed. `requests`
/// has the order of `packsToLoad`. Returns whether all packs have been downloaded.
bool AssetLoadState::StorePacks(const PackList& packsToLoad, const Requests& requests, AssetPackMap packs) {
    EventProperties properties;
    bool success = requests.size() == packsToLoad.size();
    for (size_t i = 0; i < packsToLoad.size() && i < requests.size(); ++i) {
        packs.Set(packsToLoad[i].prefix, requests[i]);
        if (!requests[i]->Failed()) continue;
        success = false;
        properties[packsToLoad[i].pack] = requests[i]->ErrorCode();
    }
    Bundles::AssetPackDic(std::move(packs));
    properties["LoadCompleted"] = success;
    Post("LoadEnd", &properties);
    return success;
}

/// Downloads the packs that weren't delivered with the game, then continues with the version check.
Routine AssetLoadState::LoadAssetPackInfo() {
    // Builds without packs never enter this state (see `ResUpdateManager`).
    if (!AppParams::BuildAppBundle) co_return;
    Post("LoadStart");
    const std::string path = Folders::StreamingAssets() + "/AssetsPackRules.txt";
    const std::optional<std::string> text = Files::Read(path);
    // If the file is missing, there are no packs. If it can't be read, that is an error.
    if (!text && Files::Exists(path)) co_return Fail();

    const std::vector<AssetPackRule> rules = AssetPackRule::Parse(text.value_or(""));
    AssetPackMap packs = InstalledPacks(rules);
    const PackList packsToLoad = PacksToDownload(rules);
    if (packsToLoad.empty()) {
        Bundles::AssetPackDic(std::move(packs));
        Post("LoadNull");
        co_return ResUpdateManager::CheckVersions();
    }

    std::vector<std::string> names;
    for (const AssetPackRule& rule : packsToLoad) names.push_back(rule.pack);
    const Requests requests = AssetPackStore::Current().Retrieve(names);
    co_await ResUpdateManager::Current().StartCoroutine(ShowProgress(requests));
    const bool isComplete = StorePacks(packsToLoad, requests, std::move(packs));
    if (isComplete) ResUpdateManager::CheckVersions();
    else Fail();
}

/// Shows the progress of the downloads until all of them are done.
Routine AssetLoadState::ShowProgress(const Requests requests) {
    while (!std::all_of(requests.begin(), requests.end(), [](const auto& request) { return request->IsDone(); })) {
        bytesDownloaded = 0;
        // Start at 1, to avoid a division by zero while the sizes are unknown.
        totalBytesToDownload = 1;
        for (const auto& request : requests) {
            bytesDownloaded += request->DownloadedBytes();
            totalBytesToDownload += request->Size();
        }
        // While nothing arrives, the last speed stays on the screen.
        const bool isSpeedDue = Time::UnscaledNow() - LastTime >= kSpeedSeconds;
        if (isSpeedDue && bytesDownloaded != lastFileLength) MeasureSpeed();
        const double part = static_cast<double>(bytesDownloaded) / static_cast<double>(totalBytesToDownload);
        ResUpdateManager::Window().SetPercent(static_cast<float>(part));
        co_await NextFrame{};
    }
}

/// Shows the average speed since the previous call.
void AssetLoadState::MeasureSpeed() {
    const double now = Time::UnscaledNow();
    // In KiB/s.
    const double speed = static_cast<double>((bytesDownloaded - lastFileLength) / 1024) / (now - LastTime);
    lastFileLength = bytesDownloaded;
    LastTime = now;
    ResUpdateManager::Window().ShowDownload(speed, bytesDownloaded, totalBytesToDownload);
}

REGISTER_STATE(AssetLoadState, AssetLoadState)

}  // namespace

}  // namespace Quillory
