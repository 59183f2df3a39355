#pragma once

#include <memory>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/base/Delegate.h"
#include "engine/base/Error.h"

namespace Quillory {

/// Idle objects to use again, the last one first. A lent one is the caller's until it is pushed. Nothing in the
/// game uses it; its pools are in `assets/pools` and `protocol/pool`.
template <class T>
class ObjectPool {
public:
    explicit ObjectPool(const Delegate<std::unique_ptr<T>()>& factoryMethod, const Delegate<void(T&)>& resetMethod = {})
        : _factoryMethod(factoryMethod), _resetMethod(resetMethod) {}

    std::unique_ptr<T> Get() {
        if (_objectPool.empty()) return _factoryMethod.Ask(nullptr);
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

/// One pool a type, made when it is first asked for. Such a pool resets nothing: who gives an object back cleans it.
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

    /// Puts in a pool with a factory of its own. Throws when the type has a pool already.
    template <class T>
    void RegisterCustomObjectPool(std::shared_ptr<ObjectPool<T>> objectPool) {
        if (!_objectPools.emplace(typeid(T), std::move(objectPool)).second) throw Error("The type has a pool already");
    }
    void Reset() { _objectPools.clear(); }

private:
    std::unordered_map<std::type_index, std::shared_ptr<void>> _objectPools;
};

}  // namespace Quillory
