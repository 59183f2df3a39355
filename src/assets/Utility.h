#pragma once

#include <string>

namespace Quillory {

enum class Platform;

/// Where bundle files lie. Each folder ends in "/".
class Utility {
public:
    static constexpr const char* AssetBundlesOutputPath = "AssetBundles";
    static constexpr const char* AssetPacksOutputPath = "assetpack";

    /// The folder of the bundles that an update brought.
    static std::string realPersistentDataPath();
    /// The folder of the bundles that were installed.
    static std::string realStreamingAssetsPath();
    static std::string realStreamingAssetPackPath();

    /// The name that folders and servers know the build by: the setting "platform".
    static std::string GetPlatformName();
    /// The platform's name as bundles have it; empty for a platform without bundles of its own.
    static std::string GetPlatformForAssetBundles(Platform platform);

    static void SendErrorToServer(const std::string&) {}
};

}  // namespace Quillory
