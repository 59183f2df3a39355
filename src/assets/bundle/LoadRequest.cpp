/*
 * Runs loads in later frames. `FromFile`, `FromMemory` and `Start` fill a request and queue it,
 * and `LoadQueue::Poll` later runs its `Load` through `Finish`. The queue holds only weak
 * references, so the caller must keep the request until it is done. `Bundle` finishes a waiting
 * load itself, whereas `Asset` doesn't.
 */
#include "assets/bundle/LoadRequest.h"

#include "engine/base/Clock.h"
#include "engine/base/Runtime.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

/// Runs queued loads, a few in each frame.
struct LoadQueue {
    /// Time limit per frame, in seconds. Each frame runs at least one load.
    static constexpr double kBudget = 0.004;

    LoadQueue() { FrameLoop::OnPoll(Bind<void(), &LoadQueue::Poll>(this)); }

    void Poll() {
        const double end = Clock::Current().Steady() + kBudget;
        while (!byPriority.empty()) {
            const auto next = byPriority.begin();
            const auto request = next->second.lock();
            byPriority.erase(next);
            if (!request || request->mDone) continue;
            request->Finish();
            // The time is checked only after a load, so a frame can overrun: of two 3 ms loads,
            // the second still starts and ends at 6 ms.
            if (Clock::Current().Steady() >= end) return;
        }
    }

    /// The waiting requests: the highest priority first, then the oldest.
    std::multimap<int, std::weak_ptr<LoadRequest>, std::greater<>> byPriority;
};

void LoadRequest::Queue(const std::shared_ptr<LoadRequest>& request, int priority) {
    Runtime::State<LoadQueue>().byPriority.emplace(priority, request);
}

void LoadRequest::Finish() {
    // `mDone` is set before loading, so a nested call, or one after `Load` has thrown, doesn't
    // load again.
    if (!std::exchange(mDone, true)) Load();
}

std::shared_ptr<AssetBundleCreateRequest> AssetBundleCreateRequest::FromFile(std::string path, uint32_t check) {
    auto request = std::make_shared<AssetBundleCreateRequest>();
    request->mPath = std::move(path);
    request->mCheck = check;
    Queue(request);
    return request;
}

std::shared_ptr<AssetBundleCreateRequest> AssetBundleCreateRequest::FromMemory(std::string bytes, std::string origin,
                                                                               int priority) {
    auto request = std::make_shared<AssetBundleCreateRequest>();
    request->mPath = std::move(origin);
    request->mBytes = std::move(bytes);
    Queue(request, priority);
    return request;
}

const std::shared_ptr<AssetBundle>& AssetBundleCreateRequest::Bundle() {
    Finish();
    return mBundle;
}

void AssetBundleCreateRequest::Load() {
    // Even an empty string counts as content in memory, because the optional has a value. The
    // exchange clears `mBytes`, so the request doesn't keep the content.
    mBundle = mBytes ? AssetBundle::LoadFromMemory(*std::exchange(mBytes, {}), mPath)
                     : AssetBundle::LoadFromFile(mPath, mCheck);
}

std::shared_ptr<AssetBundleRequest> AssetBundleRequest::Start(std::shared_ptr<AssetBundle> bundle, std::string name,
                                                              const AssetClass* type) {
    auto request = std::make_shared<AssetBundleRequest>();
    // Must come before the moves, which take `bundle` and `name` away.
    bundle->Prefetch(name);
    request->mBundle = std::move(bundle);
    request->mName = std::move(name);
    request->mType = type;
    Queue(request);
    return request;
}

void AssetBundleRequest::Load() {
    // The request gives up its bundle here; the temporary pointer keeps it alive until `LoadAsset`
    // returns.
    mAsset = std::exchange(mBundle, nullptr)->LoadAsset(mName, mType);
}

}  // namespace Quillory
