#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/base/Delegate.h"

namespace Quillory {

/// A `Sync` load finishes before the call returns, an `Async` load in a later frame.
enum class LoaderMode : int32_t { Async, Sync };

/// Called when a load has finished, with its result or null.
using LoaderDelgate = Delegate<void(bool isOk, const std::shared_ptr<void>& resultObject)>;

/// Base class of loaders. Each URL is loaded once, and all callers share its loader. After the last release, the loader
/// remains available until the next garbage collection. The game uses none of these loaders: it loads through `Assets`
/// and `Bundles`.
class AbstractResourceLoader : public std::enable_shared_from_this<AbstractResourceLoader> {
public:
    virtual ~AbstractResourceLoader() = default;

    /// Returns the loader of class T for a URL. Call `Release` when you no longer need the loader. If `forceCreateNew`
    /// is true, creates a loader that isn't shared.
    template <class T>
    static std::shared_ptr<T> Generate(const std::string& url, const LoaderDelgate& callback,
                                       bool forceCreateNew = false, LoaderMode mode = LoaderMode::Async) {
        const auto make = []() -> std::shared_ptr<AbstractResourceLoader> { return std::make_shared<T>(); };
        return std::static_pointer_cast<T>(Generate(typeid(T), make, url, callback, forceCreateNew, mode));
    }
    /// Returns the number of cached loaders of a class.
    template <class T>
    static int GetCount() {
        return GetCount(typeid(T));
    }

    /// Returns the number of unused loaders that haven't been disposed yet.
    static size_t unUsesLoaderCount();
    /// Seconds of game time between garbage collections.
    static float gcIntervalTime();
    static void CheckGcCollect();
    static void DoGarbageCollect();

    const std::shared_ptr<void>& result() const { return mResult; }
    bool isCompleted() const { return mCompleted; }
    bool isError() const { return mError; }
    bool isReadyDisposed() const { return mReadyDisposed; }
    bool isSuccess() const { return !mError && mResult && !mReadyDisposed; }
    virtual float progress() const { return mProgress; }
    int refCount() const { return mRefCount; }
    const std::string& url() const { return mUrl; }

    /// Adds a callback. It is called immediately if the load is already done.
    void AddCallback(const LoaderDelgate& callback);
    /// Decrements the loader's reference count. If `now` is true, also disposes all unused loaders immediately.
    void Release(bool now);
    virtual void Release();
    /// Disposes the loader immediately. The caller should be its only user.
    void ForceDispose();

protected:
    /// Wraps a callback that expects a T. Returns null for a null callback.
    template <class T>
    static LoaderDelgate Typed(const Delegate<void(bool isOk, T* result)>& callback) {
        if (!callback) return nullptr;
        return [callback](bool isOk, const auto& result) { callback(isOk, static_cast<T*>(result.get())); };
    }

    virtual void Init(const std::string& url, LoaderMode mode);
    virtual void OnFinish(std::shared_ptr<void> resultObj);
    virtual void OnReadyDisposed() {}
    /// Releases the resources of a finished load.
    virtual void DoDispose() {}

    float mProgress = 0;

private:
    using Make = std::shared_ptr<AbstractResourceLoader> (*)();

    /// Returns the loader of class `type` for a URL, and counts the caller as its user. `make` creates a new one.
    static std::shared_ptr<AbstractResourceLoader> Generate(const std::type_info& type, Make make,
                                                            const std::string& url, const LoaderDelgate& callback,
                                                            bool forceCreateNew, LoaderMode mode);
    static int GetCount(const std::type_info& type);
    void Dispose();
    std::string ClassName() const;

    std::vector<LoaderDelgate> _callbacks;
    std::shared_ptr<void> mResult;
    std::string mUrl;
    int mRefCount = 0;
    bool mCompleted = false;
    bool mError = false;
    bool mReadyDisposed = false;
    bool isForceNew = false;
};

}  // namespace Quillory
