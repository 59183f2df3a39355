#include "assets/loaders/AbstractResourceLoader.h"

#include "assets/loaders/ResourceModule.h"
#include "engine/base/CallGuarded.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/base/TypeName.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

#ifdef NDEBUG
constexpr bool kDevelopmentBuild = false;
#else
constexpr bool kDevelopmentBuild = true;
#endif

struct LoaderState {
    std::map<std::type_index, std::unordered_map<std::string, std::shared_ptr<AbstractResourceLoader>>> _loadersPool;
    /// Unused loaders. The next garbage collection calls their `Dispose`.
    std::vector<std::shared_ptr<AbstractResourceLoader>> _unUsesLoaders;
    /// Game time of the last garbage collection.
    std::optional<double> _preGcTime;
};

LoaderState& State() {
    return Runtime::State<LoaderState>();
}

bool TakeFromUnused(const AbstractResourceLoader* loader) {
    return std::erase_if(State()._unUsesLoaders, [&](const auto& own) { return own.get() == loader; }) > 0;
}

}  // namespace

std::shared_ptr<AbstractResourceLoader> AbstractResourceLoader::Generate(const std::type_info& type, Make make,
                                                                         const std::string& url,
                                                                         const LoaderDelgate& callback,
                                                                         bool forceCreateNew, LoaderMode mode) {
    if (url.empty()) Debug::LogError("[{0}: Generate] url为空", TypeName(type));
    std::shared_ptr<AbstractResourceLoader> loader;
    const auto existing = State()._loadersPool[type].find(url);
    if (!forceCreateNew && existing != State()._loadersPool[type].end()) {
        loader = existing->second;
    } else {
        loader = make();
        loader->isForceNew = forceCreateNew;
        // Only shared loaders are in the pool, where the next caller finds them.
        if (!forceCreateNew) State()._loadersPool[type][url] = loader;
        loader->Init(url, mode);
    }
    ++loader->mRefCount;
    // If all earlier users have released the loader, the next garbage collection would have disposed it.
    const bool wasUnused = TakeFromUnused(loader.get());
    if (wasUnused) loader->mReadyDisposed = false;
    loader->AddCallback(callback);
    return loader;
}

int AbstractResourceLoader::GetCount(const std::type_info& type) {
    return static_cast<int>(State()._loadersPool[type].size());
}

size_t AbstractResourceLoader::unUsesLoaderCount() {
    return State()._unUsesLoaders.size();
}

float AbstractResourceLoader::gcIntervalTime() {
    return kDevelopmentBuild ? 5 : 10;
}

void AbstractResourceLoader::CheckGcCollect() {
    auto& last = State()._preGcTime;
    if (last && Time::Now() - *last < gcIntervalTime()) return;
    DoGarbageCollect();
    last = Time::Now();
}

void AbstractResourceLoader::DoGarbageCollect() {
    // Take one loader at a time, because `Dispose` may add other loaders to the list or remove them from it.
    for (auto& unused = State()._unUsesLoaders; !unused.empty();) {
        const auto loader = unused.back();
        unused.pop_back();
        CallGuarded(typeid(*loader), "Dispose", [&] { loader->Dispose(); });
    }
}

void AbstractResourceLoader::Init(const std::string& url, LoaderMode) {
    mUrl = url;
}

void AbstractResourceLoader::OnFinish(std::shared_ptr<void> resultObj) {
    mResult = std::move(resultObj);
    const auto delivered = mReadyDisposed ? nullptr : mResult;
    mProgress = 1;
    mError = !delivered;
    mCompleted = true;
    for (const LoaderDelgate& callback : std::exchange(_callbacks, {})) {
        CallGuarded(typeid(*this), "callback", [&] { callback(isSuccess(), delivered); });
    }
    if (mReadyDisposed) Debug::LogError("[BaseResourceLoader:OnFinish]时，准备Disposed {0}", mUrl);
}

void AbstractResourceLoader::AddCallback(const LoaderDelgate& callback) {
    if (!callback) return;
    if (!mCompleted) return _callbacks.push_back(callback);
    if (!mResult) Debug::LogError("Null ResultAsset {0}", mUrl);
    callback(mResult != nullptr, mResult);
}

void AbstractResourceLoader::Release(bool now) {
    Release();
    if (now) ResourceModule::Collect();
}

void AbstractResourceLoader::Release() {
    // All users have already released the loader, so this call is one too many.
    if (kDevelopmentBuild && mReadyDisposed) {
        Debug::LogError("[{0}]Too many dipose! {1}, Count: {2}", ClassName(), mUrl, mRefCount);
    }
    if (--mRefCount > 0) return;
    if (mRefCount < 0) {
        if (kDevelopmentBuild) {
            Debug::LogError("[Assets][{3}]RefCount< 0, {0} : {1}, NowRefCount: {2}, Will be fix to 0", ClassName(),
                            mUrl, mRefCount, ClassName());
        }
        mRefCount = 0;
    }
    // Nobody uses the loader any more. The next garbage collection disposes it, unless it is requested again first.
    TakeFromUnused(this);
    State()._unUsesLoaders.push_back(shared_from_this());
    mReadyDisposed = true;
    OnReadyDisposed();
}

void AbstractResourceLoader::ForceDispose() {
    if (mRefCount != 1) {
        Debug::LogError("[ForceDisose]Use force dispose to dispose loader, recommend this loader RefCount == 1");
    }
    TakeFromUnused(this);
    Dispose();
}

void AbstractResourceLoader::Dispose() {
    // Keep this loader alive: the pool may hold the last reference.
    const auto self = shared_from_this();
    if (!isForceNew && State()._loadersPool[typeid(*this)].erase(mUrl) == 0) {
        Debug::LogError("[{0}:Dispose]No Url: {1}, Cur RefCount: {2}", ClassName(), mUrl, mRefCount);
    }
    if (mCompleted) DoDispose();
}

std::string AbstractResourceLoader::ClassName() const {
    return TypeName(typeid(*this));
}

}  // namespace Quillory
