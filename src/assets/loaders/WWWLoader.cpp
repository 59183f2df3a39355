#include "assets/loaders/WWWLoader.h"

#include <mutex>

#include "assets/loaders/ResourceModule.h"
#include "engine/base/CallGuarded.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/files/Files.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

struct WebLoads {
    bool monitorRuns = false;
    /// Number of running loads. Changed by `CountedLoad`.
    int WWWLoadingCount = 0;
    /// Loaders that wait for their turn. The last one is started first.
    std::vector<std::weak_ptr<WWWLoader>> WWWLoadersStack;
    /// Protects `finishCallbacks`.
    std::mutex lock;
    std::vector<WWWLoader::FinishCallback> finishCallbacks;
};

WebLoads& GetWebLoads() {
    return Runtime::State<WebLoads>();
}

/// Increments `WWWLoadingCount` during a load. The destructor decrements it, even if the coroutine of the load is
/// stopped early.
struct CountedLoad {
    CountedLoad() { ++GetWebLoads().WWWLoadingCount; }
    ~CountedLoad() { --GetWebLoads().WWWLoadingCount; }
};
/// Clears `monitorRuns` when the monitor's coroutine ends or is stopped early.
struct RunningMonitor {
    ~RunningMonitor() { GetWebLoads().monitorRuns = false; }
};

/// Calls the callbacks from `AddWWWFinishCallback`, which are only notified of successful loads.
void ReportSuccess(const std::string& url) {
    // Unlock before the calls: a callback may add or remove callbacks.
    std::unique_lock guard(GetWebLoads().lock);
    const auto callbacks = GetWebLoads().finishCallbacks;
    guard.unlock();
    for (const auto& callback : callbacks) {
        CallGuarded(typeid(WWWLoader), "WWWFinishCallback", [&] { callback(url); });
    }
}

/// Returns the path of a local file. Nullopt for other URLs.
std::optional<std::string> LocalPath(const std::string& url) {
    const std::string protocol = ResourceModule::GetFileProtocol();
    return url.starts_with(protocol) ? std::optional(url.substr(protocol.size())) : std::nullopt;
}

}  // namespace

std::shared_ptr<WWWLoader> WWWLoader::Load(const std::string& url, const LoaderDelgate& callback) {
    return Generate<WWWLoader>(url, callback);
}

const std::string& WWWLoader::bytes() const {
    static const std::string none;
    return _www && _www->Response() ? _www->Response()->body : none;
}

float WWWLoader::loadSpeed() const {
    return isCompleted() ? static_cast<float>(size() / (_finishLoadTime - _beginLoadTime)) : 0;
}

void WWWLoader::AddWWWFinishCallback(const FinishCallback& callback) {
    std::lock_guard guard(GetWebLoads().lock);
    GetWebLoads().finishCallbacks.push_back(callback);
}

void WWWLoader::RemoveWWWFinishCallback(const FinishCallback& callback) {
    std::lock_guard guard(GetWebLoads().lock);
    auto& callbacks = GetWebLoads().finishCallbacks;
    const auto found = std::find(callbacks.begin(), callbacks.end(), callback);
    if (found != callbacks.end()) callbacks.erase(found);
}

void WWWLoader::Init(const std::string& url, LoaderMode mode) {
    AbstractResourceLoader::Init(url, mode);
    GetWebLoads().WWWLoadersStack.push_back(std::static_pointer_cast<WWWLoader>(shared_from_this()));
    if (GetWebLoads().monitorRuns) return;
    GetWebLoads().monitorRuns = true;
    ResourceModule::sharedInstance().StartCoroutine(Monitor());
}

/// Starts the waiting loads, but never more than `MAX_WWW_COUNT` at once. Ends when no load is waiting any more; the
/// next `Init` starts it again.
Routine WWWLoader::Monitor() {
    const RunningMonitor running;  // Clears `monitorRuns` at the end, so that `Init` knows that it has to start this.
    // The loads of this frame start in the next one, the newest first.
    co_await NextFrame{};
    while (!GetWebLoads().WWWLoadersStack.empty()) {
        if (GetWebLoads().WWWLoadingCount >= MAX_WWW_COUNT) {
            co_await NextFrame{};
            continue;
        }
        // Null if the loader was destroyed while it was waiting.
        const auto next = GetWebLoads().WWWLoadersStack.back().lock();
        GetWebLoads().WWWLoadersStack.pop_back();
        // This increments `WWWLoadingCount` before it returns.
        if (next) ResourceModule::sharedInstance().StartCoroutine(next->StartLoad(next));
    }
}

static std::string ReasonOfFailure(const WebRequest& request) {
    const bool answered = request.State() == WebRequestState::Finished && request.Response();
    return answered ? request.Response()->message : request.Exception();
}

Routine WWWLoader::StartLoad([[maybe_unused]] std::shared_ptr<WWWLoader> self) {
    const std::optional<std::string> file = LocalPath(url());
    _beginLoadTime = Time::Now();
    _www = WebRequest::Send(file ? WebRequest::OfFile(*file) : std::make_shared<WebRequest>(url()));

    // Wait for the response. This counts as a running load.
    {
        const CountedLoad counted;
        while (!_www->Done()) {
            mProgress = _www->Progress();
            co_await NextFrame{};
        }
    }
    mProgress = 1;

    if (isReadyDisposed()) {
        // All users have released the loader in the meantime, so nobody needs the result.
        OnFinish(nullptr);
    } else if (_www->Succeeded()) {
        ReportSuccess(url());
        OnFinish(_www);
    } else {
        if (file) Debug::LogError("File {0} Exist State: {1}", *file, Files::Exists(*file));
        Debug::LogError("[WWWLoader: Error] {0} {1}", ReasonOfFailure(*_www), url());
        OnFinish(nullptr);
    }
}

void WWWLoader::OnFinish(std::shared_ptr<void> resultObj) {
    _finishLoadTime = Time::Now();
    AbstractResourceLoader::OnFinish(std::move(resultObj));
}

}  // namespace Quillory
