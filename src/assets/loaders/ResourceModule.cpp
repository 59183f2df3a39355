/*
 * Translates relative resource paths into file paths and URLs for the current platform, and
 * chooses between a file's persistent and installed copies. The folder paths are computed on first
 * use and then kept in shared state, next to the module's only instance. That instance is a scene
 * component created on demand; the loaders run their coroutines on it, and its update drives their
 * garbage collection.
 */
#include "assets/loaders/ResourceModule.h"

#include "core/strings/StringUtility.h"
#include "core/util/FileFunctions.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"

namespace Quillory {

namespace {

// Both members start out empty and are filled by `sharedInstance` and `GetPaths` when first
// needed.
struct ModuleState {
    Ref<ResourceModule> sharedInstance;
    std::optional<ResourceModule::Paths> paths;
};

/// Percent-encodes a URL, except the characters that have a special meaning in it.
std::string EscapeAddress(const std::string& text) {
    // "%" isn't in this list, so text that is already encoded would be encoded twice: "a%20b"
    // becomes "a%2520b", while "a b" becomes "a%20b".
    constexpr std::string_view kKept = "-_.!~*'();/?:@&=+$,#[]";
    std::string escaped;
    for (const char letter : text) {
        // `char` may be signed, and `std::isalnum` must not get a negative value. The unsigned
        // value also gives two hex digits for each byte of a UTF-8 character, so "é" becomes
        // "%C3%A9".
        const auto byte = static_cast<unsigned char>(letter);
        if (byte < 128 && (std::isalnum(byte) || kKept.find(letter) != kKept.npos)) escaped += letter;
        else escaped += Format("%{0:X2}", byte);
    }
    return escaped;
}

}  // namespace

ResourceModule& ResourceModule::sharedInstance() {
    // A reference into the shared state, so the assignment below is remembered for the next call.
    Ref<ResourceModule>& instance = Runtime::State<ModuleState>().sharedInstance;
    if (instance) return *instance;
    SceneObject* object = SceneObject::Find("ResourceModule");
    if (!object) {
        object = &SceneObject::Create("ResourceModule");
        // Keeps the object when another scene is loaded, as running coroutines depend on it. An
        // object that was found by name is left as it is.
        object->DontDestroyOnLoad();
    }
    instance = &object->AddComponent<ResourceModule>();
    return *instance;
}

ResourceModule::Paths& ResourceModule::GetPaths() {
    if (!Runtime::State<ModuleState>().paths) initResourcePath();
    return *Runtime::State<ModuleState>().paths;
}

/// Sets the paths of the installed files.
static void SetInstalledPaths(ResourceModule::Paths& paths, const std::string& protocol) {
    const std::string& data = Folders::ApplicationData();
    const std::string& streaming = Folders::StreamingAssets();
    switch (Application::Current().platform) {
        case Platform::Android:
            // `data` is the application's package, an archive. The part after "!" is a path inside this archive.
            paths.applicationPath = "jar:" + protocol + data + "!/assets";
            paths.productPathWithProtocol = paths.applicationPath + "/";
            paths.productPathWithoutFileProtocol = data + "!/assets/";
            break;
        case Platform::IPhone:
            // Only the URL is encoded. The plain path below has to match the real file name,
            // including any spaces.
            paths.applicationPath = EscapeAddress(protocol + streaming);
            paths.productPathWithProtocol = paths.applicationPath + "/";
            paths.productPathWithoutFileProtocol = streaming + "/";
            break;
        default:
            // On Windows, the paths may contain backslashes, which `PathSeparator` replaces.
            paths.applicationPath = protocol + data;
            paths.productPathWithProtocol = protocol + StringUtility::PathSeparator(streaming) + "/";
            paths.productPathWithoutFileProtocol = StringUtility::PathSeparator(streaming) + "/";
    }
}

void ResourceModule::initResourcePath() {
    // Replaces the whole struct, so a repeated call also resets `resourcePathPriorityType` to its
    // default.
    Paths& paths = Runtime::State<ModuleState>().paths.emplace();
    const std::string protocol = GetFileProtocol();
    // For example "Bundles/Windows/". The slash at the end lets callers append a file name
    // directly.
    paths.bundlesPathRelative = Format("{0}/{1}/", bundlesDirName, GetBuildPlatformName());

    // Downloaded files.
    paths.documentResourcesPathWithoutFileProtocol = GetAppDataPath() + "/";
    paths.documentResourcesPath = protocol + paths.documentResourcesPathWithoutFileProtocol;
    SetInstalledPaths(paths, protocol);
}

std::string ResourceModule::GetBuildPlatformName() {
    switch (Application::Current().platform) {
        case Platform::Mac: return "MacOS";
        case Platform::IPhone: return "iOS";
        case Platform::Android: return "Android";
        // Includes Linux, which therefore shares the bundles of Windows.
        default: return "Windows";
    }
}

std::string ResourceModule::GetFileProtocol() {
    return Application::Current().platform == Platform::Windows ? "file:///" : "file://";
}

std::string ResourceModule::GetAppDataPath() {
    return Folders::PersistentData();
}

ResourceFullPathType ResourceModule::GetResourceFullPath(const std::string& url, bool withFileProtocol,
                                                         std::string& fullPath, bool isLog) {
    if (url.empty()) Debug::LogError("尝试获取一个空的资源路径！");
    std::string inDocument, inApp;
    const bool documentHasIt = TryGetDocumentResourceUrl(url, withFileProtocol, inDocument);
    const bool appHasIt = TryGetInAppStreamingUrl(url, withFileProtocol, inApp);
    // The persistent copy, usually a downloaded replacement, wins over the installed one only with
    // this priority.
    if (documentHasIt && GetPaths().resourcePathPriorityType == ResourcePathPriorityType::PersistentDataPathPriority) {
        fullPath = inDocument;
        return ResourceFullPathType::InDocument;
    }
    if (appHasIt) {
        fullPath = inApp;
        return ResourceFullPathType::InApp;
    }
    // `isLog` silences just this message, not the one about an empty path.
    if (isLog) Debug::LogError("[Not Found] StreamingAssetsPath Url Resource: {0}", url);
    // Leaves no old path in the caller's variable when nothing was found.
    fullPath.clear();
    return ResourceFullPathType::Invalid;
}

bool ResourceModule::TryGetDocumentResourceUrl(const std::string& url, bool withFileProtocol, std::string& newUrl) {
    const Paths& paths = GetPaths();
    // Filled in even if the file doesn't exist, so callers have to check the returned value before
    // they use it.
    newUrl = (withFileProtocol ? paths.documentResourcesPath : paths.documentResourcesPathWithoutFileProtocol) + url;
    // The check needs a plain path, even if the caller has asked for a URL.
    return Files::Exists(paths.documentResourcesPathWithoutFileProtocol + url);
}

bool ResourceModule::TryGetInAppStreamingUrl(const std::string& url, bool withFileProtocol, std::string& newUrl) {
    const Paths& paths = GetPaths();
    newUrl = (withFileProtocol ? paths.productPathWithProtocol : paths.productPathWithoutFileProtocol) + url;
    // On Android, installed files are entries of the package archive and not separate files, so
    // the answer there is false, although `newUrl` is set.
    return Application::Current().platform != Platform::Android &&
           Files::Exists(paths.productPathWithoutFileProtocol + url);
}

bool ResourceModule::FileExistsWithDifferentCase(const std::string& filePath) {
    const std::string path = StringUtility::PathSeparator(filePath);
    const size_t slash = path.rfind('/');
    if (slash == path.npos || !Files::Exists(path)) return false;
    const auto names = Files::List(path.substr(0, slash));
    // On a file system that ignores case, `Files::Exists` also accepts "A.txt" for "a.txt".
    // Comparing with the folder's listing makes the result true only if the file name is spelled
    // exactly like this. The case of the folders isn't compared, and a path without a slash gives
    // false.
    return std::find(names.begin(), names.end(), path.substr(slash + 1)) != names.end();
}

bool ResourceModule::IsStreamingAssetsExists(const std::string& path) {
    return Files::Exists(Folders::StreamingAssets() + "/" + path);
}

std::string ResourceModule::LoadSyncFromStreamingAssets(const std::string& path) {
    // Callers get an exception for a missing file, not an empty string, which could also be the
    // content of an empty file.
    if (!IsStreamingAssetsExists(path)) throw Error("Not exist StreamingAssets path: " + path);
    return ReadAllBytes(Folders::StreamingAssets() + "/" + path);
}

std::string ResourceModule::ReadAllBytes(const std::string& resPath) {
    // The namespace is needed: without it, the name would refer to this method, which would call
    // itself forever.
    return Quillory::ReadAllBytes(resPath);
}

std::shared_ptr<AssetFileLoader> ResourceModule::LoadBundle(const std::string& path,
                                                            const AssetFileBridgeDelegate& callback) {
    return AssetFileLoader::Load(path, callback, LoaderMode::Sync);
}

std::shared_ptr<AssetFileLoader> ResourceModule::LoadBundleAsync(const std::string& path,
                                                                 const AssetFileBridgeDelegate& callback) {
    // Only the mode differs from `LoadBundle`, and `AssetFileLoader::Init` loads the resource at
    // once in both.
    return AssetFileLoader::Load(path, callback, LoaderMode::Async);
}

void ResourceModule::Collect() {
    AbstractResourceLoader::DoGarbageCollect();
}

void ResourceModule::Update() {
    // Released loaders keep their results until a collection, so without this regular check they
    // would stay in memory until someone calls `Collect`.
    AbstractResourceLoader::CheckGcCollect();
}

}  // namespace Quillory
