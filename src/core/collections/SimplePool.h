#pragma once

#include <memory>
#include <vector>

#include "engine/base/Debug.h"
#include "engine/base/Delegate.h"

namespace Quillory {

/// Base class for objects in a `SimplePool`. Copying an object doesn't copy its idle flag.
class SimplePooled {
public:
    SimplePooled() = default;
    SimplePooled(const SimplePooled&) {}
    SimplePooled& operator=(const SimplePooled&) { return *this; }

private:
    template <class T>
    friend class SimplePool;

    bool mIdle = false;
};

/// A last-in, first-out pool of reusable objects. It owns the objects that it creates, but also accepts others. Unused:
/// the game's pools are in `assets/pools` and `protocol/pool`.
template <class T>
class SimplePool {
public:
    explicit SimplePool(const Delegate<void(T&)>& actionOnGet = {}, const Delegate<void(T&)>& actionOnRelease = {})
        : m_ActionOnGet(actionOnGet), m_ActionOnRelease(actionOnRelease) {}

    /// Returns an idle object, or a new one if there is none. If T has no default constructor, returns null instead of
    /// a new object.
    T* Get() {
        T* element = m_Stack.empty() ? Make() : m_Stack.back();
        if (!m_Stack.empty()) m_Stack.pop_back();
        if (!element) return nullptr;
        element->SimplePooled::mIdle = false;
        m_ActionOnGet(*element);
        return element;
    }

    /// Puts an object back into the pool. Logs an error if it is already there.
    void Release(T* element) {
        if (!element) return;
        if (element->SimplePooled::mIdle) {
            return Debug::LogError("Internal error. Trying to destroy object that is already released to pool.");
        }
        m_ActionOnRelease(*element);
        element->SimplePooled::mIdle = true;
        m_Stack.push_back(element);
    }

    int32_t countInactive() const { return static_cast<int32_t>(m_Stack.size()); }
    int32_t countActive() const { return countAll - countInactive(); }

    /// Number of objects created so far. If you create objects outside the pool, add them here.
    int32_t countAll = 0;

private:
    T* Make() {
        if constexpr (std::is_default_constructible_v<T>) {
            ++countAll;
            return mMade.emplace_back(std::make_unique<T>()).get();
        } else {
            return nullptr;
        }
    }

    std::vector<T*> m_Stack;
    std::vector<std::unique_ptr<T>> mMade;
    Delegate<void(T&)> m_ActionOnGet;
    Delegate<void(T&)> m_ActionOnRelease;
};

}  // namespace Quillory
