#pragma once

#include "assets/loaders/AbstractResourceLoader.h"
#include "engine/scene/Routine.h"
#include "platform/http/WebRequest.h"

namespace Quillory {

/// Downloads a URL or reads a local file ("file://"). At most 15 loads run at once. The newest waiting load starts
/// next.
class WWWLoader final : public AbstractResourceLoader {
public:
    static constexpr int MAX_WWW_COUNT = 15;
    using FinishCallback = Delegate<void(const std::string& url)>;

    static std::shared_ptr<WWWLoader> Load(const std::string& url, const LoaderDelgate& callback = {});

    int64_t size() const { return _www ? _www->DownloadedBytes() : 0; }
    const std::string& bytes() const;
    /// Bytes per second of game time; 0 until the load is done.
    float loadSpeed() const;

    /// Adds a callback that receives the URL of each successful load. Can be called from any thread.
    static void AddWWWFinishCallback(const FinishCallback& callback);
    static void RemoveWWWFinishCallback(const FinishCallback& callback);

protected:
    void Init(const std::string& url, LoaderMode mode) override;
    void OnFinish(std::shared_ptr<void> resultObj) override;
    void DoDispose() override { _www = nullptr; }

private:
    static Routine Monitor();
    /// Downloads the URL, or reads the file to which it refers. `self` keeps the loader alive while the coroutine runs.
    Routine StartLoad(std::shared_ptr<WWWLoader> self);

    double _beginLoadTime = 0;
    double _finishLoadTime = 0;
    std::shared_ptr<WebRequest> _www;
};

}  // namespace Quillory
