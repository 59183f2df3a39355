#pragma once

#include <string>

namespace Quillory {

enum class Platform;

/// Returns the folders of bundle files. Each ends in "/".
class Utility {
public:
    static constexpr const char* AssetBundlesOutputPath = "AssetBundles";
    static constexpr const char* AssetPacksOutputPath = "assetpack";

    /// Folder of the downloaded bundles.
    static std::string realPersistentDataPath();
    /// Folder of the installed bundles.
    static std::string realStreamingAssetsPath();
    static std::string realStreamingAssetPackPath();

    /// Returns the setting "platform": the name that folders and servers use for this build.
    static std::string GetPlatformName();
    /// Returns the platform's name as it appears in bundle paths. Empty if the platform has no bundles of its own.
    static std::string GetPlatformForAssetBundles(Platform platform);

    static void SendErrorToServer(const std::string&) {}
};

}  // namespace Quillory
