#pragma once

#include "assets/bundle/LoadRequest.h"
#include "engine/scene/Routine.h"

namespace Quillory {

enum class AssetBundleParserMode : int32_t { Async, Sync };

/// Turns the bytes of a bundle file into a bundle.
class AssetBundleParser : public std::enable_shared_from_this<AssetBundleParser> {
public:
    using Listener = Delegate<void(AssetBundle*)>;
    using Filter = Delegate<std::string(const std::string& relativePath, std::string bytes)>;

    /// What holds for all parsers: `Runtime::State<AssetBundleParser::Settings>()`.
    struct Settings {
        AssetBundleParserMode Mode = AssetBundleParserMode::Sync;
        /// Changes the bytes ahead of the parsing.
        Filter BundleBytesFilter;
        /// Each parse over frames goes ahead of those that began earlier.
        int autoPriority = 1;
    };

    /// Starts to parse a bundle. In the synchronous mode the listener has heard when this returns.
    static std::shared_ptr<AssetBundleParser> Start(std::string relPath, std::string bytes, const Listener& cb = {});

    bool isFinished = false;
    std::shared_ptr<AssetBundle> bundle;
    std::string relativePath;

    float progress() const { return isFinished ? 1 : 0; }
    /// Unloads the bundle, or one that is still being made when it arrives. Without the flag, assets that somebody
    /// holds live on.
    void Dispose(bool unloadAllAssets);

private:
    /// The argument keeps the parser alive.
    Routine WaitForBundle(std::shared_ptr<AssetBundleParser> self);
    void OnFinish(std::shared_ptr<AssetBundle> made);
    void DisposeBundle();

    Listener callback;
    std::shared_ptr<AssetBundleCreateRequest> createRequest;
    bool mDisposed = false;
    bool _unloadAllAssets = false;
};

}  // namespace Quillory
