/*
 * Builds the folder paths for bundles and asset packs from the storage roots and the "platform"
 * setting.
 */
#include "assets/Utility.h"

#include "core/Settings.h"
#include "engine/application/Application.h"
#include "engine/files/Folders.h"

namespace Quillory {

namespace {

// For the root "/data" and the platform "Android", the result is "/data/AssetBundles/Android/".
std::string BundleFolder(const std::string& root) {
    return root + "/" + Utility::AssetBundlesOutputPath + "/" + Utility::GetPlatformName() + "/";
}

}  // namespace

std::string Utility::realPersistentDataPath() {
    return BundleFolder(Folders::PersistentData());
}

std::string Utility::realStreamingAssetsPath() {
    return BundleFolder(Folders::StreamingAssets());
}

// Unlike the bundle folders, this path has no platform part.
std::string Utility::realStreamingAssetPackPath() {
    return Folders::StreamingAssets() + "/" + AssetPacksOutputPath + "/";
}

std::string Utility::GetPlatformName() {
    return Settings::Get("platform");
}

// The folder functions above use the setting instead, so changing a name here doesn't move their
// paths.
std::string Utility::GetPlatformForAssetBundles(Platform platform) {
    switch (platform) {
        case Platform::Mac: return "OSX";
        case Platform::Windows: return "Windows";
        case Platform::IPhone: return "iOS";
        case Platform::Android: return "Android";
        case Platform::WebGL: return "WebGL";
        case Platform::TvOS: return "tvOS";
        case Platform::Linux: break;
    }
    return {};
}

}  // namespace Quillory
