#pragma once

#include "assets/AssetPackMap.h"
#include "assets/Bundle.h"
#include "engine/scene/Routine.h"

namespace Quillory {

class AssetBundleManifest;

/// All loaded bundles, by name. A bundle is loaded with everything that it depends on, from the first place that has
/// it: the downloaded folder, an asset pack, the installed folder. Two seconds after its last user it is unloaded.
/// Main thread only.
class Bundles {
public:
    static constexpr const char* TEXTURE_VARIANT_HIGH = "hightexture";
    static constexpr const char* TEXTURE_VARIANT_LOW = "lowtexture";
    static constexpr const char* VARIANT_HIGH = "high";
    static constexpr const char* VARIANT_LOW = "low";
    static constexpr const char* BUNDLENAME_SHADER = "shaders.vessand";
    static constexpr const char* BUNDLENAME_SCENE = "assets/data/map/{0}.vessand";
    /// Seconds that an unused bundle stays.
    static double& releaseTime();

    /// Reads the manifest. False without a platform bundle or its manifest: nothing can be loaded then.
    static bool Init();
    /// Comes ahead of `Init`, for the screens of the update: reads the manifest anew, forgets the bundles that it names
    /// in another form, and uses no variants. False when the manifest cannot be read; an earlier one stays.
    static bool InitVersionUpdate();
    /// Registers the packs that were installed with the game.
    static Routine LoadAssetPackInfo();
    /// Reads the check values of the bundles; while there are none, files are not compared.
    static void _initBundleCRC();
    /// Loads all shaders, which stay for the whole run.
    static void ParserShaderBundle();

    /// The record of a loaded bundle, by the name that it has; that may be the name of a variant.
    static std::shared_ptr<Bundle> Find(const std::string& name);
    /// Loads a bundle; none while there is no manifest. One that cannot be read comes with its `error`.
    static std::shared_ptr<Bundle> Load(const std::string& name);
    /// Loads a bundle over frames. The listener hears with a later pass, even of one that is loaded already.
    static std::shared_ptr<Bundle> LoadAsync(const std::string& name, const Bundle::Listener& listener = {});
    static std::shared_ptr<Bundle> LoadScene(const std::string& sceneName);
    static std::shared_ptr<Bundle> LoadSceneAsync(const std::string& sceneName, const Bundle::Listener& listener);
    static void UnloadScene(const std::string& sceneName, const Bundle::Listener& listener = {});

    /// Takes one use of a bundle back. The name is as for `Find`.
    static void Release(const std::string& name, const Bundle::Listener& listener = {});
    static void Release(const std::shared_ptr<Bundle>& bundle, const Bundle::Listener& listener = {});
    /// Unloads a bundle at once, whoever uses it. Those who hold the record keep it, without its assets.
    static void UnLoad(const std::string& name);
    /// Unloads all bundles but the shaders.
    static void Unload();
    /// Does the pass of a frame: tells listeners, unloads what nobody uses.
    static void Update();

    static const std::string& activeVariant();
    static void IsTextureHigh(bool high);
    static const std::string& dataPath();
    static const std::string& assetPackPath();
    static const AssetBundleManifest* manifest();
    static const AssetPackMap& AssetPackDic();
    static void AssetPackDic(AssetPackMap packs);
    /// Asks the store for the pack, and tells whether its delivery has ended.
    static bool CheckLoadFinish(const std::string& packName);

    static void PrintLoadedRes() {}
    static void WriteBundleUseCount() {}

    static std::string RemapVariantName(const std::string& name);
    /// The prefix of the pack that holds the bundle; empty without one.
    static std::string GetAssetPackPath(const std::string& name);
    static std::string GetDataPath(const std::string& name);
    /// The file of a bundle's downloaded copy; empty when there is none.
    static std::string AssetBundleURLDelegate(const std::string& name);
};

}  // namespace Quillory
