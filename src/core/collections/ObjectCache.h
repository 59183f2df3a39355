#pragma once

#include <memory>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/base/Delegate.h"
#include "engine/base/Error.h"

namespace Quillory {

/// A last-in, first-out pool of reusable objects. The caller of `Get` owns the object until it is pushed back. Unused:
/// the game's pools are in `assets/pools` and `protocol/pool`.
template <class T>
class ObjectPool {
public:
    explicit ObjectPool(const Delegate<std::unique_ptr<T>()>& factoryMethod, const Delegate<void(T&)>& resetMethod = {})
        : _factoryMethod(factoryMethod), _resetMethod(resetMethod) {}

    std::unique_ptr<T> Get() {
        if (_objectPool.empty()) return _factoryMethod.CallOr(nullptr);
        auto object = std::move(_objectPool.back());
        _objectPool.pop_back();
        return object;
    }
    void Push(std::unique_ptr<T> obj) {
        if (!obj) return;
        _resetMethod(*obj);
        _objectPool.push_back(std::move(obj));
    }

private:
    Delegate<std::unique_ptr<T>()> _factoryMethod;
    Delegate<void(T&)> _resetMethod;
    std::vector<std::unique_ptr<T>> _objectPool;
};

/// One object pool per type, created on first use. Objects are reused without being reset, so reset them before pushing
/// them back.
class ObjectCache {
public:
    template <class T>
    ObjectPool<T>& GetObjectPool() {
        auto& pool = _objectPools[typeid(T)];
        if (!pool) pool = std::make_shared<ObjectPool<T>>(+[] { return std::make_unique<T>(); });
        return *static_cast<ObjectPool<T>*>(pool.get());
    }
    template <class T>
    std::unique_ptr<T> Get() {
        return GetObjectPool<T>().Get();
    }
    template <class T>
    void Push(std::unique_ptr<T> obj) {
        GetObjectPool<T>().Push(std::move(obj));
    }

    /// Registers a pool with its own factory. Throws `Error` if the type already has a pool.
    template <class T>
    void RegisterCustomObjectPool(std::shared_ptr<ObjectPool<T>> objectPool) {
        if (!_objectPools.emplace(typeid(T), std::move(objectPool)).second) throw Error("The type already has a pool");
    }
    void Reset() { _objectPools.clear(); }

private:
    std::unordered_map<std::type_index, std::shared_ptr<void>> _objectPools;
};

}  // namespace Quillory
