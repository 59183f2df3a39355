/*
 * Passes a bundle's bytes through an optional filter and parses them, either at once or in a
 * coroutine, as the shared settings say. Both ways end in `OnFinish`, which hands the bundle to
 * the listener, or unloads it if the parser was disposed in the meantime.
 */
#include "assets/loaders/AssetBundleParser.h"

#include "assets/loaders/ResourceModule.h"
#include "engine/base/Runtime.h"

namespace Quillory {

std::shared_ptr<AssetBundleParser> AssetBundleParser::Start(std::string relPath, std::string bytes,
                                                            const Listener& cb) {
    Settings& settings = Runtime::State<Settings>();
    auto parser = std::make_shared<AssetBundleParser>();
    parser->relativePath = std::move(relPath);
    // Has to be set before parsing, because `Sync` mode calls `OnFinish` inside this method.
    parser->callback = cb;
    // The filter returns the bytes to parse instead of these.
    if (settings.BundleBytesFilter.Alive())
        bytes = settings.BundleBytesFilter.CallOr({}, parser->relativePath, std::move(bytes));

    if (settings.Mode == AssetBundleParserMode::Sync) {
        parser->OnFinish(AssetBundle::LoadFromMemory(bytes, parser->relativePath));
    } else {
        parser->createRequest =
            AssetBundleCreateRequest::FromMemory(std::move(bytes), parser->relativePath, settings.autoPriority++);
        ResourceModule::sharedInstance().StartCoroutine(parser->WaitForBundle(parser));
    }
    return parser;
}

Routine AssetBundleParser::WaitForBundle([[maybe_unused]] std::shared_ptr<AssetBundleParser> self) {
    while (!createRequest->IsDone()) co_await NextFrame{};
    OnFinish(createRequest->Bundle());
}

void AssetBundleParser::OnFinish(std::shared_ptr<AssetBundle> parsed) {
    bundle = std::move(parsed);
    // Set before the callback, so that a listener already sees a finished parser.
    isFinished = true;
    if (mDisposed) DisposeBundle();
    else callback(bundle.get());
}

void AssetBundleParser::Dispose(bool unloadAllAssets) {
    _unloadAllAssets = unloadAllAssets;
    // If parsing is still under way, there is no bundle to unload yet. `OnFinish` then finds this
    // flag and unloads the bundle with the stored option.
    mDisposed = true;
    DisposeBundle();
}

void AssetBundleParser::DisposeBundle() {
    if (bundle) std::exchange(bundle, nullptr)->Unload(_unloadAllAssets);
}

}  // namespace Quillory
