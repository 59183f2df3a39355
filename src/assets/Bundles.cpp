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

/// Creates a `Bundle`. If there are several copies of its file, prefers the downloaded copy, then the copy in an asset
/// pack.
std::shared_ptr<Bundle> CreateBundle(const std::string& requestedName, bool async) {
    // Names can come from scripts, so replace ".." to stay inside the bundle folder. No valid name contains "..".
    const std::string name = ReplaceAll(requestedName, "..", "__");
    std::string path = GetBundleState().m_bEnableHotFixCheck ? Bundles::AssetBundleURLDelegate(name) : std::string();
    const AssetPackMap::Entry* pack = path.empty() ? GetBundleState().assetPackDic.Find(name) : nullptr;
    if (pack) path = (pack->request ? "" : GetBundleState().assetPackPath) + AssetPackMap::NameInPack(*pack, name);
    if (path.empty()) path = Bundles::GetDataPath(name);

    std::shared_ptr<Bundle> bundle;
    if (path.starts_with("file://")) {
        const auto fromUrl = std::make_shared<BundleWWW>();
        if (const AssetBundleManifest* manifest = Bundles::manifest()) {
            fromUrl->version = manifest->GetAssetBundleHash(name);
        }
        bundle = fromUrl;
    } else if (async) {
        bundle = SharedPtrPool<BundleAsync>::Take();
    } else {
        bundle = SharedPtrPool<Bundle>::Take();
    }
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

/// Finds a loaded bundle by its plain name or, failing that, by the name of its variant, which is stored in `fullName`.
std::shared_ptr<Bundle> FindWithVariant(const std::string& name, std::string& fullName) {
    if (auto bundle = Bundles::Find(name)) return bundle;
    fullName = Bundles::RemapVariantName(name);
    return Bundles::Find(fullName);
}

void LoadDependencies(Bundle& bundle, bool async) {
    // No recursion is needed: `GetAllDependencies` includes indirect dependencies.
    for (const std::string& needed : Bundles::manifest()->GetAllDependencies(bundle.name)) {
        std::string name;
        auto dependency = FindWithVariant(needed, name);
        if (!dependency) dependency = StartLoad(name, async);
        if (dependency.get() == &bundle) continue;
        dependency->Retain();
        bundle.dependencies.push_back(std::move(dependency));
    }
}

std::shared_ptr<Bundle> LoadInternal(const std::string& requestedName, bool async) {
    if (!Bundles::manifest()) return nullptr;
    std::string name;
    auto bundle = FindWithVariant(requestedName, name);
    if (!bundle) {
        bundle = StartLoad(name, async);
        LoadDependencies(*bundle, async);
    }
    bundle->Retain();
    return bundle;
}

void UnloadBundle(const std::string& name) {
    const auto bundle = Bundles::Find(name);
    GetBundleState().bundles.erase(name);
    if (bundle) bundle->Unload();
}

void SetFolders() {
    GetBundleState().dataPath = Utility::realStreamingAssetsPath();
    GetBundleState().assetPackPath = Utility::realStreamingAssetPackPath();
}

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

/// Finds the template of a scene. The returned pointer keeps the scene's bundle loaded.
std::shared_ptr<const SceneTemplate> FindScene(const std::string& sceneName) {
    struct SceneReference {
        ~SceneReference() { bundle->Release(); }

        std::shared_ptr<Bundle> bundle;
        std::vector<std::shared_ptr<AssetObject>> scenes;
    };
    const auto bundle = Bundles::LoadScene(sceneName);
    if (!bundle) return nullptr;
    const auto reference = std::make_shared<SceneReference>(bundle);
    if (AssetBundle* file = bundle->assetBundle()) reference->scenes = file->LoadAllAssets(kAssetClass<SceneTemplate>);
    if (reference->scenes.empty()) return nullptr;
    return {reference, reference->scenes.front()->As<SceneTemplate>()};
}

/// Loads the manifest from the bundle named after the platform, which stays loaded until the game ends.
bool LoadManifest() {
    const std::string name = Utility::GetPlatformName();
    auto bundle = Bundles::Find(name);
    if (!bundle) bundle = StartLoad(name, false);
    bundle->Retain();
    const auto manifest = bundle->LoadAsset("AssetBundleManifest", &kAssetClass<AssetBundleManifest>);
    if (manifest) GetBundleState().manifest = manifest;
    return manifest != nullptr;
}

/// Unloads the bundles that an update has changed, and all bundles that depend on them. Objects in use keep the old
/// file open.
void UnloadChanged(const AssetBundleManifest& before) {
    const AssetBundleManifest& now = *Bundles::manifest();
    const auto changed = [&](const std::string& name) {
        return before.GetAssetBundleHash(name) != now.GetAssetBundleHash(name);
    };
    std::vector<std::string> stale;
    for (const auto& [name, bundle] : GetBundleState().bundles) {
        const auto& needs = now.GetAllDependencies(name);
        const bool unlisted = now.GetAssetBundleHash(name).empty() && name != Utility::GetPlatformName();
        if (unlisted || changed(name) || needs != before.GetAllDependencies(name) ||
            std::ranges::any_of(needs, changed)) {
            stale.push_back(name);
        }
    }
    for (const std::string& name : stale) UnloadBundle(name);
    GetBundleState().variants.reset();
}

}  // namespace

bool Bundles::Init() {
    GetBundleState().activeVariant = TEXTURE_VARIANT_HIGH;
    if (!Runtime::State<AssetServices>().compressedTextures) {
        Debug::LogError("*************Device Not Support ASTC ! Fall back to RGBA32!!!");
    }
    SetFolders();
    if (!LoadManifest()) return false;
    if (!GetBundleState().variants) GetBundleState().variants.emplace(manifest()->GetAllAssetBundlesWithVariant());
    ParserShaderBundle();
    Scenes::SetFinder(&FindScene);
    return true;
}

bool Bundles::InitVersionUpdate() {
    GetBundleState().m_bEnableHotFixCheck = !Runtime::State<AssetServices>().needClean.CallOr(false);
    GetBundleState().activeVariant = TEXTURE_VARIANT_LOW;
    SetFolders();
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
        if (rule.installTime) GetBundleState().assetPackDic.Set(rule.prefix, nullptr);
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
    return LoadInternal(name, false);
}

std::shared_ptr<Bundle> Bundles::LoadAsync(const std::string& name, const Bundle::Listener& listener) {
    auto bundle = LoadInternal(name, true);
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
    std::vector<std::shared_ptr<Bundle>> busy, unused;
    for (const auto& [name, bundle] : GetBundleState().bundles) {
        if (bundle->NeedsUpdate()) busy.push_back(bundle);
    }
    std::ranges::stable_sort(busy, {}, &Bundle::FirstRequest);
    for (const auto& bundle : busy) {
        if (bundle->Update() || bundle->references > 0) continue;
        if (!bundle->releaseTime) bundle->releaseTime = now;
        if (now - *bundle->releaseTime >= releaseTime()) unused.push_back(bundle);
    }
    for (const auto& bundle : unused) {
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
