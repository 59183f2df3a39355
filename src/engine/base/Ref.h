#pragma once

#include "engine/base/Error.h"
#include "engine/base/LifeHandle.h"

namespace Quillory {

/// A reference that is safe to store: it becomes null when the object is destroyed.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : mObject(object) {
        if (object) mLife = object->GetLifeHandle();
    }
    template <class Derived>
        requires std::is_convertible_v<Derived*, T*>
    Ref(const Ref<Derived>& other) : Ref(other.Get()) {}

    T* Get() const { return mLife.Alive() ? mObject : nullptr; }
    explicit operator bool() const { return mLife.Alive(); }
    T* operator->() const { return &need(Get(), "object of a reference"); }
    T& operator*() const { return need(Get(), "object of a reference"); }

    /// References to destroyed objects are only equal if they referred to the same object.
    friend bool operator==(const Ref& a, const Ref& b) { return a.mObject == b.mObject && a.mLife == b.mLife; }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

private:
    T* mObject = nullptr;
    LifeHandle mLife;
};

}  // namespace Quillory
