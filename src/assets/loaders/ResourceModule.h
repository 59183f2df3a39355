#pragma once

#include "assets/loaders/AssetFileLoader.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

enum class ResourcePathPriorityType : int32_t { Invalid, InAppPathPriority, PersistentDataPathPriority };

/// Where a resource was found.
enum class ResourceFullPathType : int32_t { Invalid, InApp, InDocument };

/// Finds resources by relative path, in the persistent data folder or among what was installed, and runs the loaders.
/// All folders end in "/". Nothing in the game uses this folder's classes: it loads by `Assets` and `Bundles`.
class ResourceModule final : public Component {
public:
    static constexpr const char* productRelPath = "Product";
    static constexpr const char* bundlesDirName = "Bundles";

    struct Paths {
        ResourcePathPriorityType resourcePathPriorityType = ResourcePathPriorityType::PersistentDataPathPriority;
        /// The installed resources, as an address and as a folder.
        std::string productPathWithProtocol;
        std::string productPathWithoutFileProtocol;
        std::string bundlesPathRelative;
        std::string documentResourcesPath;
        std::string documentResourcesPathWithoutFileProtocol;
        /// The folder of the application, without a closing "/".
        std::string applicationPath;
    };

    static ResourceModule& sharedInstance();
    static Paths& GetPaths();
    /// Sets the paths for the running platform; called with the first use.
    static void initResourcePath();

    static std::string GetBuildPlatformName();
    static std::string GetFileProtocol();
    static std::string GetAppDataPath();

    /// Finds a resource, the persistent copy first. `fullPath` is empty without one, which is an error line if `isLog`.
    static ResourceFullPathType GetResourceFullPath(const std::string& url, bool withFileProtocol,
                                                    std::string& fullPath, bool isLog = true);
    static bool TryGetDocumentResourceUrl(const std::string& url, bool withFileProtocol, std::string& newUrl);
    /// Finds an installed resource. Never true on Android, whose package is no folder.
    static bool TryGetInAppStreamingUrl(const std::string& url, bool withFileProtocol, std::string& newUrl);
    /// Whether the file exists with exactly these letters.
    static bool FileExistsWithDifferentCase(const std::string& filePath);

    static bool IsStreamingAssetsExists(const std::string& path);
    /// Reads an installed file as a whole. This and `ReadAllBytes` throw `Error` when there is no such file.
    static std::string LoadSyncFromStreamingAssets(const std::string& path);
    static std::string ReadAllBytes(const std::string& resPath);

    static std::shared_ptr<AssetFileLoader> LoadBundle(const std::string& path,
                                                       const AssetFileBridgeDelegate& callback);
    static std::shared_ptr<AssetFileLoader> LoadBundleAsync(const std::string& path,
                                                            const AssetFileBridgeDelegate& callback);

    /// Disposes every loader that nobody holds.
    static void Collect();

protected:
    void Update() override;
};

}  // namespace Quillory
