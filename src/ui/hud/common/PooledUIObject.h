#pragma once

#include "assets/pools/PoolHandle.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// A pooled object that is part of a window. The destructor detaches it from its parent and returns it to its pool.
/// Converts to false if there is no object, for example because the object template is missing.
class PooledUIObject {
public:
    PooledUIObject() = default;
    /// Takes a copy of the object template at `path` from its pool, and attaches the copy to `parent`: active, at the
    /// parent's origin, unrotated and with scale 1.
    PooledUIObject(std::string path, Transform* parent);
    PooledUIObject(PooledUIObject&&) noexcept = default;
    PooledUIObject& operator=(PooledUIObject&& other) noexcept;
    ~PooledUIObject() { Detach(); }

    explicit operator bool() const { return Get() != nullptr; }
    SceneObject* Get() const { return mLoan.Get(); }
    SceneObject* operator->() const { return &*mLoan; }
    const std::string& Path() const { return mLoan.Path(); }
    /// Returns the object's component; null if there is no such component or no object.
    template <class T>
    T* GetComponent() const {
        return Get() ? Get()->GetComponent<T>() : nullptr;
    }

    /// Makes the object fill its parent's rectangle.
    void Stretch() const;

private:
    void Detach() const;

    PooledObject mLoan;
};

/// A pooled object that is part of a window, with access to its component `View`. Converts to false if there is no
/// object or no such component.
template <class View>
class PooledView {
public:
    PooledView() = default;
    PooledView(std::string path, Transform* parent)
        : mObject(std::move(path), parent), mView(mObject.GetComponent<View>()) {}

    explicit operator bool() const { return static_cast<bool>(mView); }
    View* operator->() const { return &*mView; }

private:
    PooledUIObject mObject;
    Ref<View> mView;
};

}  // namespace Quillory
