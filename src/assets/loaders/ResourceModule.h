#pragma once

#include "assets/loaders/AssetFileLoader.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

enum class ResourcePathPriorityType : int32_t { Invalid, InAppPathPriority, PersistentDataPathPriority };

/// Where a resource was found.
enum class ResourceFullPathType : int32_t { Invalid, InApp, InDocument };

/// Runs the loaders, and finds resources by relative path in the persistent data folder and among the installed files.
/// The game uses none of the classes in this folder: it loads through `Assets` and `Bundles`.
class ResourceModule final : public Component {
public:
    static constexpr const char* productRelPath = "Product";
    static constexpr const char* bundlesDirName = "Bundles";

    /// Each path ends in "/", except `applicationPath`.
    struct Paths {
        ResourcePathPriorityType resourcePathPriorityType = ResourcePathPriorityType::PersistentDataPathPriority;
        /// URL of the folder with the installed resources.
        std::string productPathWithProtocol;
        /// Path of the folder with the installed resources.
        std::string productPathWithoutFileProtocol;
        /// The subfolder that contains the bundles for this platform, such as "Bundles/Android/".
        std::string bundlesPathRelative;
        /// URL of the persistent data folder.
        std::string documentResourcesPath;
        /// Path of the persistent data folder.
        std::string documentResourcesPathWithoutFileProtocol;
        /// URL of the application's folder.
        std::string applicationPath;
    };

    static ResourceModule& sharedInstance();
    static Paths& GetPaths();
    /// Sets the paths for the current platform. Called automatically on first use.
    static void initResourcePath();

    static std::string GetBuildPlatformName();
    static std::string GetFileProtocol();
    static std::string GetAppDataPath();

    /// Finds a resource. By default, looks in the persistent data folder, and then among the installed files. With any
    /// other `resourcePathPriorityType`, only finds installed files. If the resource doesn't exist, clears `fullPath`
    /// and, if `isLog` is true, logs an error.
    static ResourceFullPathType GetResourceFullPath(const std::string& url, bool withFileProtocol,
                                                    std::string& fullPath, bool isLog = true);
    static bool TryGetDocumentResourceUrl(const std::string& url, bool withFileProtocol, std::string& newUrl);
    /// Finds an installed resource. Always returns false on Android, where these files are inside the application's
    /// package.
    static bool TryGetInAppStreamingUrl(const std::string& url, bool withFileProtocol, std::string& newUrl);
    /// Despite its name, returns whether the file exists. The file name is case-sensitive.
    static bool FileExistsWithDifferentCase(const std::string& filePath);

    static bool IsStreamingAssetsExists(const std::string& path);
    /// Reads an installed file. Throws `Error` if there is none.
    static std::string LoadSyncFromStreamingAssets(const std::string& path);
    /// Reads a file. Throws `Error` if there is none.
    static std::string ReadAllBytes(const std::string& resPath);

    static std::shared_ptr<AssetFileLoader> LoadBundle(const std::string& path,
                                                       const AssetFileBridgeDelegate& callback);
    static std::shared_ptr<AssetFileLoader> LoadBundleAsync(const std::string& path,
                                                            const AssetFileBridgeDelegate& callback);

    /// Disposes all unused loaders.
    static void Collect();

protected:
    void Update() override;
};

}  // namespace Quillory
