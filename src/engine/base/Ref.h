#pragma once

#include "engine/base/Error.h"
#include "engine/base/Life.h"

namespace Quillory {

/// A kept reference to an engine object: false once the object is destroyed.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : mObject(object) {
        if (object) mLife = object->GetLife();
    }
    template <class Derived>
        requires std::is_convertible_v<Derived*, T*>
    Ref(const Ref<Derived>& other) : Ref(other.Get()) {}

    T* Get() const { return mLife.Alive() ? mObject : nullptr; }
    explicit operator bool() const { return mLife.Alive(); }
    T* operator->() const { return &need(Get(), "object of a reference"); }
    T& operator*() const { return need(Get(), "object of a reference"); }

    /// Two references to objects that are gone are equal only when they meant the same one.
    friend bool operator==(const Ref& a, const Ref& b) { return a.mObject == b.mObject && a.mLife == b.mLife; }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

private:
    T* mObject = nullptr;
    Life mLife;
};

}  // namespace Quillory
