#pragma once

#include "assets/loaders/AbstractResourceLoader.h"
#include "engine/scene/Routine.h"
#include "platform/http/WebRequest.h"

namespace Quillory {

/// Gets what stands at an address, or in a local file ("file://"). At most 15 run at once; of those that wait, the
/// newest goes first.
class WWWLoader final : public AbstractResourceLoader {
public:
    static constexpr int MAX_WWW_COUNT = 15;
    using FinishCallback = Delegate<void(const std::string& url)>;

    static std::shared_ptr<WWWLoader> Load(const std::string& url, const LoaderDelgate& callback = {});

    int64_t size() const { return _www ? _www->DownloadedBytes() : 0; }
    const std::string& bytes() const;
    /// The speed of the load in bytes a second of game time; 0 until it has finished.
    float loadSpeed() const;

    /// Adds a callback that hears the address of every load that worked. May be called from any thread.
    static void AddWWWFinishCallback(const FinishCallback& callback);
    static void RemoveWWWFinishCallback(const FinishCallback& callback);

protected:
    void Init(const std::string& url, LoaderMode mode) override;
    void OnFinish(std::shared_ptr<void> resultObj) override;
    void DoDispose() override { _www = nullptr; }

private:
    static Routine Monitor();
    /// The argument keeps the loader alive.
    Routine StartLoad(std::shared_ptr<WWWLoader> self);

    double _beginLoadTime = 0;
    double _finishLoadTime = 0;
    std::shared_ptr<WebRequest> _www;
};

}  // namespace Quillory
