/*
 * Finds the persistent or installed copy of a file and reads its content into `Bytes`. `Sync` mode
 * reads the file directly and never suspends the coroutine, while the other mode waits for a
 * `WWWLoader`. Either way the load ends in `OnFinish`, with null if the file is missing or can't
 * be read.
 */
#include "assets/loaders/HotBytesLoader.h"

#include "assets/loaders/ResourceModule.h"
#include "engine/base/Debug.h"
#include "engine/files/Files.h"

namespace Quillory {

std::shared_ptr<HotBytesLoader> HotBytesLoader::Load(const std::string& path, LoaderMode loaderMode) {
    return Generate<HotBytesLoader>(path, {}, false, loaderMode);
}

std::shared_ptr<std::string> HotBytesLoader::LoadSync(const std::string& url) {
    std::string path;
    // If there is no such file, `GetResourceFullPath` has already logged an error.
    const auto place = ResourceModule::GetResourceFullPath(url, /*withFileProtocol=*/false, path);
    if (place == ResourceFullPathType::Invalid) return nullptr;
    auto bytes = Files::Read(path);
    return bytes ? std::make_shared<std::string>(std::move(*bytes)) : nullptr;
}

void HotBytesLoader::Init(const std::string& url, LoaderMode mode) {
    AbstractResourceLoader::Init(url, mode);
    auto self = std::static_pointer_cast<HotBytesLoader>(shared_from_this());
    ResourceModule::sharedInstance().StartCoroutine(Run(std::move(self), mode));
}

Routine HotBytesLoader::Run([[maybe_unused]] std::shared_ptr<HotBytesLoader> self, LoaderMode mode) {
    if (mode == LoaderMode::Sync) {
        Bytes = LoadSync(url());
        OnFinish(Bytes);
        co_return;
    }

    std::string fullUrl;
    // `WWWLoader` takes a URL, so the protocol is included here, unlike in `LoadSync`, which needs
    // a plain path.
    const auto place = ResourceModule::GetResourceFullPath(url(), /*withFileProtocol=*/true, fullUrl);
    if (place == ResourceFullPathType::Invalid) {
        OnFinish(nullptr);
        co_return;
    }

    _wwwLoader = WWWLoader::Load(fullUrl);
    while (!_wwwLoader->isCompleted()) {
        mProgress = _wwwLoader->progress();
        co_await NextFrame{};
    }

    // Makes a string of its own, because the `WWWLoader` loses its bytes when it is disposed.
    if (_wwwLoader->isSuccess()) Bytes = std::make_shared<std::string>(_wwwLoader->bytes());
    else Debug::LogError("[HotBytesLoader] Error Load WWW: {0}", url());
    OnFinish(Bytes);
}

void HotBytesLoader::DoDispose() {
    // Null after a `Sync` load, or if no file was found. Otherwise this gives back the use that
    // `Run` took.
    if (_wwwLoader) std::exchange(_wwwLoader, nullptr)->Release();
}

}  // namespace Quillory
