#pragma once

#include "assets/AssetPackMap.h"
#include "assets/Bundle.h"
#include "engine/scene/Routine.h"

namespace Quillory {

class AssetBundleManifest;

/// Loads bundles by name, together with their dependencies. Looks for the file among the downloaded bundles, then in
/// the asset packs, then among the installed bundles. A bundle is unloaded two seconds after its last release. Main
/// thread only.
class Bundles {
public:
    static constexpr const char* TEXTURE_VARIANT_HIGH = "hightexture";
    static constexpr const char* TEXTURE_VARIANT_LOW = "lowtexture";
    static constexpr const char* VARIANT_HIGH = "high";
    static constexpr const char* VARIANT_LOW = "low";
    static constexpr const char* BUNDLENAME_SHADER = "shaders.vessand";
    static constexpr const char* BUNDLENAME_SCENE = "assets/data/map/{0}.vessand";
    /// Seconds that an unused bundle stays loaded.
    static double& releaseTime();

    /// Reads the manifest and loads all shaders. Returns false if there is no manifest; no bundle can then be loaded.
    static bool Init();
    /// Lets the update screens load bundles before `Init` is called. Reads the manifest again, unloads the bundles that
    /// have changed, and disables variants. If the manifest can't be read, returns false and keeps the previous one.
    static bool InitVersionUpdate();
    /// Registers the packs that were installed with the game.
    static Routine LoadAssetPackInfo();
    /// Reads the checksums of the bundles. Files without a checksum are loaded unchecked.
    static void _initBundleCRC();
    /// Loads all shaders, which stay loaded until the game ends.
    static void ParserShaderBundle();

    /// Returns a loaded bundle by its full name, including the variant. Null if there is none.
    static std::shared_ptr<Bundle> Find(const std::string& name);
    /// Loads a bundle. Null if there is no manifest yet. If the file can't be read, the bundle's `error` says why.
    static std::shared_ptr<Bundle> Load(const std::string& name);
    /// Loads a bundle asynchronously. A later `Update` calls the listener, even if the bundle is already loaded.
    static std::shared_ptr<Bundle> LoadAsync(const std::string& name, const Bundle::Listener& listener = {});
    static std::shared_ptr<Bundle> LoadScene(const std::string& sceneName);
    static std::shared_ptr<Bundle> LoadSceneAsync(const std::string& sceneName, const Bundle::Listener& listener);
    static void UnloadScene(const std::string& sceneName, const Bundle::Listener& listener = {});

    /// Releases a bundle. Call this once for each `Load` of the bundle. `name` must include the variant.
    static void Release(const std::string& name, const Bundle::Listener& listener = {});
    static void Release(const std::shared_ptr<Bundle>& bundle, const Bundle::Listener& listener = {});
    /// Unloads a bundle immediately, even if it is in use. Its `Bundle` object stays valid, but can't load assets any
    /// more.
    static void UnLoad(const std::string& name);
    /// Unloads all bundles except the shaders.
    static void Unload();
    /// Called every frame. Notifies listeners and unloads bundles that have been unused for long enough.
    static void Update();

    static const std::string& activeVariant();
    static void IsTextureHigh(bool high);
    static const std::string& dataPath();
    static const std::string& assetPackPath();
    static const AssetBundleManifest* manifest();
    static const AssetPackMap& AssetPackDic();
    static void AssetPackDic(AssetPackMap packs);
    /// Requests a pack from the store. Returns whether its delivery has ended, successfully or not.
    static bool CheckLoadFinish(const std::string& packName);

    static void PrintLoadedRes() {}
    static void WriteBundleUseCount() {}

    static std::string RemapVariantName(const std::string& name);
    /// Returns the prefix of the bundle's name that assigns it to an asset pack, such as "maps/". Empty if no pack
    /// contains the bundle.
    static std::string GetAssetPackPath(const std::string& name);
    static std::string GetDataPath(const std::string& name);
    /// Returns the path of the bundle's downloaded copy. Empty if there is none.
    static std::string AssetBundleURLDelegate(const std::string& name);
};

}  // namespace Quillory
