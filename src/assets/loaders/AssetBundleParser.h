#pragma once

#include "assets/bundle/LoadRequest.h"
#include "engine/scene/Routine.h"

namespace Quillory {

enum class AssetBundleParserMode : int32_t { Async, Sync };

/// Creates a bundle from the bytes of its file.
class AssetBundleParser : public std::enable_shared_from_this<AssetBundleParser> {
public:
    using Listener = Delegate<void(AssetBundle*)>;
    using Filter = Delegate<std::string(const std::string& relativePath, std::string bytes)>;

    /// Settings of all parsers. Access them with `Runtime::State<AssetBundleParser::Settings>()`.
    struct Settings {
        AssetBundleParserMode Mode = AssetBundleParserMode::Sync;
        /// Receives the bytes of each bundle, and returns the bytes to parse instead.
        Filter BundleBytesFilter;
        /// Priority of the next asynchronous parse. It increases each time, so that the newest one runs first.
        int autoPriority = 1;
    };

    /// Starts parsing a bundle. In `Sync` mode, the listener is called before this returns.
    static std::shared_ptr<AssetBundleParser> Start(std::string relPath, std::string bytes, const Listener& cb = {});

    bool isFinished = false;
    std::shared_ptr<AssetBundle> bundle;
    std::string relativePath;

    float progress() const { return isFinished ? 1 : 0; }
    /// Unloads the bundle as soon as it has been parsed. If `unloadAllAssets` is false, assets in use are kept.
    void Dispose(bool unloadAllAssets);

private:
    /// `self` keeps the parser alive while the coroutine runs.
    Routine WaitForBundle(std::shared_ptr<AssetBundleParser> self);
    void OnFinish(std::shared_ptr<AssetBundle> parsed);
    void DisposeBundle();

    Listener callback;
    std::shared_ptr<AssetBundleCreateRequest> createRequest;
    bool mDisposed = false;
    bool _unloadAllAssets = false;
};

}  // namespace Quillory
