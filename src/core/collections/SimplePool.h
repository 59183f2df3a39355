#pragma once

#include <memory>
#include <vector>

#include "engine/base/Debug.h"
#include "engine/base/Delegate.h"

namespace Quillory {

/// Base of what lies in a `SimplePool`. A copy does not lie there.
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

/// Idle objects to use again, the last one first. What the pool makes it owns, for as long as it lives; objects of
/// others may be released into it too. Nothing in the game uses it; its pools are in `assets/pools` and
/// `protocol/pool`.
template <class T>
class SimplePool {
public:
    explicit SimplePool(const Delegate<void(T&)>& actionOnGet = {}, const Delegate<void(T&)>& actionOnRelease = {})
        : m_ActionOnGet(actionOnGet), m_ActionOnRelease(actionOnRelease) {}

    /// An idle object, or else a new one; none when the pool cannot make a T by itself.
    T* Get() {
        T* element = m_Stack.empty() ? Make() : m_Stack.back();
        if (!m_Stack.empty()) m_Stack.pop_back();
        if (!element) return nullptr;
        element->SimplePooled::mIdle = false;
        m_ActionOnGet(*element);
        return element;
    }

    /// Takes an object back. One that is idle already is refused, with an error line.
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

    /// How many objects were made so far. Who makes some outside the pool counts them here.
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
