#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/base/Delegate.h"

namespace Quillory {

/// Whether a load is done when the call returns, or by later frames.
enum class LoaderMode : int32_t { Async, Sync };

/// Hears whether a load worked, and gets what it brought.
using LoaderDelgate = Delegate<void(bool isOk, const std::shared_ptr<void>& resultObject)>;

/// Loads one address once for all who ask for it. It waits for its next user a while after the last one let go.
/// Like all loaders here for code that brings its own; the game loads by `Assets` and `Bundles`.
class AbstractResourceLoader : public std::enable_shared_from_this<AbstractResourceLoader> {
public:
    virtual ~AbstractResourceLoader() = default;

    /// The loader of that class and address, with one more user. `forceCreateNew` makes one that nobody shares.
    template <class T>
    static std::shared_ptr<T> Generate(const std::string& url, const LoaderDelgate& callback,
                                       bool forceCreateNew = false, LoaderMode mode = LoaderMode::Async) {
        const auto make = []() -> std::shared_ptr<AbstractResourceLoader> { return std::make_shared<T>(); };
        return std::static_pointer_cast<T>(Generate(typeid(T), make, url, callback, forceCreateNew, mode));
    }
    /// How many loaders of the class are kept.
    template <class T>
    static int GetCount() {
        return GetCount(typeid(T));
    }

    /// How many loaders are without a user.
    static size_t unUsesLoaderCount();
    /// Seconds of game time between two collections.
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

    /// Adds a callback, which is called at once when the load is done.
    void AddCallback(const LoaderDelgate& callback);
    /// Takes one use back. With `now`, what nobody holds is disposed before this returns.
    void Release(bool now);
    virtual void Release();
    /// Disposes the loader for its only user, without waiting for the collection.
    void ForceDispose();

protected:
    /// The callback of a loader whose result is a T; none for none.
    template <class T>
    static LoaderDelgate Typed(const Delegate<void(bool isOk, T* result)>& callback) {
        if (!callback) return nullptr;
        return [callback](bool isOk, const auto& made) { callback(isOk, static_cast<T*>(made.get())); };
    }

    virtual void Init(const std::string& url, LoaderMode mode);
    virtual void OnFinish(std::shared_ptr<void> resultObj);
    virtual void OnReadyDisposed() {}
    /// Gives back what a finished load holds.
    virtual void DoDispose() {}

    float mProgress = 0;

private:
    using Make = std::shared_ptr<AbstractResourceLoader> (*)();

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
