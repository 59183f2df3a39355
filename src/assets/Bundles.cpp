#include "assets/Bundles.h"

#include "assets/AssetBundleManifest.h"
#include "assets/AssetPackRules.h"
#include "assets/AssetServices.h"
#include "assets/BundleCRC.h"
#include "assets/BundleVariants.h"
#include "assets/SharedPtrPool.h"
#include "assets/Utility.h"
#include "core/managers/GlobalConst.h"
#include "core/strings/StringFunctions.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/content/Scenes.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/time/Time.h"
#include "platform/store/AssetPacks.h"

namespace Quillory {

namespace {

struct BundleState {
    std::string activeVariant;
    std::string dataPath;
    std::string assetPackPath;
    /// Whether to use downloaded bundles.
    bool m_bEnableHotFixCheck = true;
    std::shared_ptr<AssetObject> manifest;
    std::optional<BundleVariants> variants;
    std::unordered_map<std::string, std::shared_ptr<Bundle>> bundles;
    std::unordered_map<std::string, uint32_t> bundlesCrc;
    AssetPackMap assetPackDic;
};

BundleState& GetBundleState() {
    return Runtime::State<BundleState>();
}

/// Creates a bundle of the class that can load from `path`.
std::shared_ptr<Bundle> CreateBundleFor(const std::string& path, const std::string& name, bool async) {
    // The path is only a URL if the folder of the installed files was given as one.
    if (path.starts_with("file://")) {
        auto bundle = std::make_shared<BundleWWW>();
        if (const AssetBundleManifest* manifest = Bundles::manifest()) {
            bundle->version = manifest->GetAssetBundleHash(name);
        }
        return bundle;
    }
    if (async) return SharedPtrPool<BundleAsync>::Take();
    return SharedPtrPool<Bundle>::Take();
}

/// Creates a `Bundle`. If there are several copies of its file, prefers the downloaded copy, then the copy in an asset
/// pack.
std::shared_ptr<Bundle> CreateBundle(const std::string& requestedName, bool async) {
    // Names can come from scripts, so replace ".." to stay inside the bundle folder. No valid name contains "..".
    const std::string name = ReplaceAll(requestedName, "..", "__");

    // Stays empty if the bundle hasn't been downloaded.
    std::string path;
    const bool mayUseDownloads = GetBundleState().m_bEnableHotFixCheck;
    if (mayUseDownloads) path = Bundles::AssetBundleURLDelegate(name);

    const AssetPackMap::Entry* pack = nullptr;
    if (path.empty()) pack = GetBundleState().assetPackDic.Find(name);
    if (pack) {
        // A pack from the store opens the file itself, by its name in the pack. The files of other packs are in a
        // folder.
        const bool isFromStore = pack->request != nullptr;
        const std::string folder = isFromStore ? "" : GetBundleState().assetPackPath;
        path = folder + AssetPackMap::NameInPack(*pack, name);
    }
    if (path.empty()) path = Bundles::GetDataPath(name);

    auto bundle = CreateBundleFor(path, name, async);
    bundle->SetPath(std::move(path));
    if (pack) bundle->playAssetPack = pack->request;
    return bundle;
}

/// Starts loading a bundle that isn't registered yet.
std::shared_ptr<Bundle> StartLoad(const std::string& name, bool async) {
    auto bundle = CreateBundle(name, async);
    bundle->name = name;
    GetBundleState().bundles[name] = bundle;
    const auto check = GetBundleState().bundlesCrc.find(name);
    bundle->Load(check == GetBundleState().bundlesCrc.end() ? 0 : check->second);
    return bundle;
}

/// Returns the name under which a bundle is loaded: the given name if such a bundle is already loaded, otherwise the
/// name of its active variant.
std::string NameToLoad(const std::string& name) {
    return Bundles::Find(name) ? name : Bundles::RemapVariantName(name);
}

/// Returns a bundle. If it isn't loaded yet, starts loading it, without its dependencies.
std::shared_ptr<Bundle> FindOrStartLoad(const std::string& name, bool async) {
    if (auto bundle = Bundles::Find(name)) return bundle;
    return StartLoad(name, async);
}

void LoadDependencies(Bundle& bundle, bool async) {
    // No recursion is needed: `GetAllDependencies` includes indirect dependencies.
    for (const std::string& needed : Bundles::manifest()->GetAllDependencies(bundle.name)) {
        auto dependency = FindOrStartLoad(NameToLoad(needed), async);
        if (dependency.get() == &bundle) continue;
        dependency->Retain();  // `Bundle::Unload` releases it.
        bundle.dependencies.push_back(std::move(dependency));
    }
}

std::shared_ptr<Bundle> LoadInternal(const std::string& requestedName, bool async) {
    if (!Bundles::manifest()) return nullptr;
    const std::string name = NameToLoad(requestedName);
    auto bundle = Bundles::Find(name);
    if (!bundle) {
        bundle = StartLoad(name, async);
        LoadDependencies(*bundle, async);
    }
    bundle->Retain();
    return bundle;
}

/// Unloads a bundle immediately, even if it is in use.
void UnloadBundle(const std::string& name) {
    const auto bundle = Bundles::Find(name);
    GetBundleState().bundles.erase(name);
    if (bundle) bundle->Unload();
}

void SetFolders() {
    GetBundleState().dataPath = Utility::realStreamingAssetsPath();
    GetBundleState().assetPackPath = Utility::realStreamingAssetPackPath();
}

/// Reads a file that lists bundles and their checksums. Returns false if it is missing or malformed.
bool ReadChecksums(const std::string& list) {
    const auto text = Files::Read(Bundles::GetDataPath(list));
    const auto read = text ? ReadRecord<BundleCRC>(*text, list) : std::nullopt;
    if (!read || read->bundleName.size() != read->crc.size()) return false;
    for (size_t i = 0; i < read->crc.size(); ++i) GetBundleState().bundlesCrc[read->bundleName[i]] = read->crc[i];
    return true;
}

std::string SceneBundle(const std::string& sceneName) {
    return Format(Bundles::BUNDLENAME_SCENE, LowerCase(sceneName));
}

/// Finds the template of a scene. The bundle of the scene stays loaded until the returned pointer and all its copies
/// are destroyed.
std::shared_ptr<const SceneTemplate> FindScene(const std::string& sceneName) {
    const auto bundle = Bundles::LoadScene(sceneName);
    if (!bundle) return nullptr;
    std::vector<std::shared_ptr<AssetObject>> scenes;
    if (AssetBundle* file = bundle->assetBundle()) scenes = file->LoadAllAssets(kAssetClass<SceneTemplate>);
    if (scenes.empty()) {
        bundle->Release();
        return nullptr;
    }
    // The pointer's deleter contains the scene, and releases the bundle.
    const auto* scene = scenes.front()->As<SceneTemplate>();
    return {scene, [bundle, scenes](const SceneTemplate*) { bundle->Release(); }};
}

/// Loads the manifest from the bundle named after the platform, which stays loaded until the game ends.
bool LoadManifest() {
    const std::string name = Utility::GetPlatformName();
    auto bundle = Bundles::Find(name);
    if (!bundle) bundle = StartLoad(name, /*async=*/false);
    bundle->Retain();
    const auto manifest = bundle->LoadAsset("AssetBundleManifest", &kAssetClass<AssetBundleManifest>);
    if (manifest) GetBundleState().manifest = manifest;
    return manifest != nullptr;
}

/// Unloads the bundles that an update has changed, and all bundles that depend on them. Objects in use keep the old
/// file open.
void UnloadChanged(const AssetBundleManifest& before) {
    const AssetBundleManifest& now = *Bundles::manifest();
    const auto hasNewContent = [&](const std::string& name) {
        return before.GetAssetBundleHash(name) != now.GetAssetBundleHash(name);
    };
    std::vector<std::string> stale;
    for (const auto& [name, bundle] : GetBundleState().bundles) {
        // The bundle with the manifest isn't listed in it. It has just been loaded again, so keep it.
        const bool isManifest = name == Utility::GetPlatformName();
        const bool isRemoved = now.GetAssetBundleHash(name).empty() && !isManifest;
        const auto& needs = now.GetAllDependencies(name);
        const bool hasNewDependencies = needs != before.GetAllDependencies(name);
        if (isRemoved || hasNewContent(name) || hasNewDependencies || std::ranges::any_of(needs, hasNewContent)) {
            stale.push_back(name);
        }
    }
    for (const std::string& name : stale) UnloadBundle(name);
    // `Init` lists the variants again.
    GetBundleState().variants.reset();
}

}  // namespace

bool Bundles::Init() {
    GetBundleState().activeVariant = TEXTURE_VARIANT_HIGH;
    if (!Runtime::State<AssetServices>().compressedTextures) {
        // Despite this text, the game doesn't choose other textures.
        Debug::LogError("*************Device Not Support ASTC ! Fall back to RGBA32!!!");
    }
    SetFolders();
    if (!LoadManifest()) return false;
    // `InitVersionUpdate` clears this list if the manifest has changed.
    if (!GetBundleState().variants) GetBundleState().variants.emplace(manifest()->GetAllAssetBundlesWithVariant());
    ParserShaderBundle();
    Scenes::SetFinder(&FindScene);
    return true;
}

bool Bundles::InitVersionUpdate() {
    const bool ignoresDownloads = Runtime::State<AssetServices>().mustIgnoreDownloads.CallOr(false);
    GetBundleState().m_bEnableHotFixCheck = !ignoresDownloads;
    // Only for callers of `activeVariant`. It doesn't influence which bundles are loaded until `Init` lists the
    // variants.
    GetBundleState().activeVariant = TEXTURE_VARIANT_LOW;
    SetFolders();

    // An update may have replaced the manifest. Unload the bundle that contains it (it's named after the platform), so
    // that `LoadManifest` opens the new file.
    const auto before = GetBundleState().manifest;
    UnLoad(Utility::GetPlatformName());
    if (!LoadManifest()) return false;
    if (before) UnloadChanged(*before->As<AssetBundleManifest>());
    return true;
}

Routine Bundles::LoadAssetPackInfo() {
    // Builds without packs don't have this file.
    const auto rules = Files::Read(Folders::StreamingAssets() + "/AssetsPackRules.txt");
    for (const AssetPackRule& rule : AssetPackRule::Parse(rules.value_or(""))) {
        // The store delivers the other packs later.
        if (rule.installTime) GetBundleState().assetPackDic.SetInstalled(rule.prefix);
    }
    co_return;
}

void Bundles::_initBundleCRC() {
    if (ReadChecksums("filelist.txt")) ReadChecksums("DiffFileList.txt");
}

std::shared_ptr<Bundle> Bundles::Find(const std::string& name) {
    const auto found = GetBundleState().bundles.find(name);
    return found == GetBundleState().bundles.end() ? nullptr : found->second;
}

std::shared_ptr<Bundle> Bundles::Load(const std::string& name) {
    return LoadInternal(name, /*async=*/false);
}

std::shared_ptr<Bundle> Bundles::LoadAsync(const std::string& name, const Bundle::Listener& listener) {
    auto bundle = LoadInternal(name, /*async=*/true);
    if (bundle && listener) bundle->AddCompletedLisenter(listener);
    return bundle;
}

std::shared_ptr<Bundle> Bundles::LoadScene(const std::string& sceneName) {
    return Load(SceneBundle(sceneName));
}

std::shared_ptr<Bundle> Bundles::LoadSceneAsync(const std::string& sceneName, const Bundle::Listener& listener) {
    return LoadAsync(SceneBundle(sceneName), listener);
}

void Bundles::UnloadScene(const std::string& sceneName, const Bundle::Listener& listener) {
    Release(SceneBundle(sceneName), listener);
}

void Bundles::Release(const std::string& name, const Bundle::Listener& listener) {
    if (const auto bundle = Find(name)) Release(bundle, listener);
}

void Bundles::Release(const std::shared_ptr<Bundle>& bundle, const Bundle::Listener& listener) {
    if (listener) bundle->RemoveCompletedLisenter(listener);
    bundle->Release();
}

void Bundles::UnLoad(const std::string& name) {
    UnloadBundle(name);
}

void Bundles::Unload() {
    std::vector<std::string> names;
    for (const auto& [name, bundle] : GetBundleState().bundles) {
        if (name != BUNDLENAME_SHADER) names.push_back(name);
    }
    for (const std::string& name : names) UnloadBundle(name);
}

void Bundles::Update() {
    const double now = Time::RealtimeSinceStartup();
    // Copy the list first: listeners may load or unload bundles.
    std::vector<std::shared_ptr<Bundle>> toUpdate, toUnload;
    for (const auto& [name, bundle] : GetBundleState().bundles) {
        if (bundle->NeedsUpdate()) toUpdate.push_back(bundle);
    }
    // The listeners are notified in the order of their requests.
    std::ranges::stable_sort(toUpdate, {}, &Bundle::FirstRequest);
    for (const auto& bundle : toUpdate) {
        const bool isLoading = bundle->Update();
        if (isLoading || bundle->references > 0) continue;
        if (!bundle->releaseTime) bundle->releaseTime = now;
        const double unusedSeconds = now - *bundle->releaseTime;
        const double unloadDelay = releaseTime();
        if (unusedSeconds >= unloadDelay) toUnload.push_back(bundle);
    }
    for (const auto& bundle : toUnload) {
        // Check again: a listener may have used, unloaded or reloaded the bundle.
        if (bundle->references <= 0 && Find(bundle->name) == bundle) UnloadBundle(bundle->name);
    }
}

const std::string& Bundles::activeVariant() {
    return GetBundleState().activeVariant;
}

double& Bundles::releaseTime() {
    struct UnloadDelay {
        double seconds = 2;
    };
    return Runtime::State<UnloadDelay>().seconds;
}

void Bundles::IsTextureHigh(bool high) {
    GetBundleState().activeVariant = high ? TEXTURE_VARIANT_HIGH : TEXTURE_VARIANT_LOW;
}

const std::string& Bundles::dataPath() {
    return GetBundleState().dataPath;
}

const std::string& Bundles::assetPackPath() {
    return GetBundleState().assetPackPath;
}

const AssetBundleManifest* Bundles::manifest() {
    return GetBundleState().manifest ? GetBundleState().manifest->As<AssetBundleManifest>() : nullptr;
}

const AssetPackMap& Bundles::AssetPackDic() {
    return GetBundleState().assetPackDic;
}

void Bundles::AssetPackDic(AssetPackMap packs) {
    GetBundleState().assetPackDic = std::move(packs);
}

bool Bundles::CheckLoadFinish(const std::string& packName) {
    return AssetPackStore::Current().Retrieve({packName}).front()->IsDone();
}

std::string Bundles::RemapVariantName(const std::string& name) {
    if (!GetBundleState().variants) return name;
    const std::string* found = GetBundleState().variants->Find(name, GetBundleState().activeVariant);
    // Other bundles have variants for the quality level instead of the textures.
    if (!found) {
        const bool high = Runtime::State<GlobalConst>().CurQuality >= QualityEnum::HIGH;
        found = GetBundleState().variants->Find(name, high ? VARIANT_HIGH : VARIANT_LOW);
    }
    return found ? *found : name;
}

std::string Bundles::GetAssetPackPath(const std::string& name) {
    const AssetPackMap::Entry* pack = GetBundleState().assetPackDic.Find(name);
    return pack ? pack->prefix : std::string();
}

std::string Bundles::GetDataPath(const std::string& name) {
    return GetBundleState().dataPath + name;
}

std::string Bundles::AssetBundleURLDelegate(const std::string& name) {
    std::string path = Utility::realPersistentDataPath() + name;
    return Files::Exists(path) ? path : std::string();
}

}  // namespace Quillory
