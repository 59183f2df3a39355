#pragma once

#include <string>

namespace Quillory {

enum class Platform;

/// Where bundle files lie. Each folder ends in "/".
class Utility {
public:
    static constexpr const char* AssetBundlesOutputPath = "AssetBundles";
    static constexpr const char* AssetPacksOutputPath = "assetpack";

    /// What an update brought.
    static std::string realPersistentDataPath();
    /// What was installed.
    static std::string realStreamingAssetsPath();
    static std::string realStreamingAssetPackPath();

    /// The name that folders and servers know the build by: the setting "platform".
    static std::string GetPlatformName();
    /// Empty for a platform without bundles of its own.
    static std::string GetPlatformForAssetBundles(Platform platform);

    static void SendErrorToServer(const std::string&) {}
};

}  // namespace Quillory
