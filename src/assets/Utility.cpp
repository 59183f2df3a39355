#include "assets/Utility.h"

#include "engine/application/Application.h"
#include "engine/base/Runtime.h"
#include "engine/files/Folders.h"

namespace Quillory {

namespace {

struct PlatformName {
    std::string name = "Android";
};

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

std::string Utility::realStreamingAssetPackPath() {
    return Folders::StreamingAssets() + "/" + AssetPacksOutputPath + "/";
}

const std::string& Utility::GetPlatformName() {
    return Runtime::State<PlatformName>().name;
}

void Utility::SetPlatformName(std::string name) {
    Runtime::State<PlatformName>().name = std::move(name);
}

std::string Utility::GetPlatformForAssetBundles(Platform platform) {
    switch (platform) {
    case Platform::Mac: return "OSX";
    case Platform::Windows: return "Windows";
    case Platform::IPhone: return "iOS";
    case Platform::Android: return "Android";
    case Platform::Linux: break;
    }
    return {};
}

}  // namespace Quillory
