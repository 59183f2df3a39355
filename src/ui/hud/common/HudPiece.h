#pragma once

#include "assets/pools/Loan.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// A pooled object that hangs in a window. When this goes, the object leaves its parent and goes back to its pool.
/// False when the template cannot be had.
class HudPiece {
public:
    HudPiece() = default;
    /// Takes an object of this template: active, at the parent's origin, unturned and with scale 1.
    HudPiece(std::string path, Transform* parent);
    HudPiece(HudPiece&&) noexcept = default;
    HudPiece& operator=(HudPiece&& other) noexcept;
    ~HudPiece() { Detach(); }

    explicit operator bool() const { return Get() != nullptr; }
    SceneObject* Get() const { return mLoan.Get(); }
    SceneObject* operator->() const { return &*mLoan; }
    const std::string& Path() const { return mLoan.Path(); }
    /// A component of the object; none also without an object.
    template <class T>
    T* GetComponent() const {
        return Get() ? Get()->GetComponent<T>() : nullptr;
    }

    /// Makes the object's rectangle cover that of its parent.
    void Stretch() const;

private:
    void Detach() const;

    LentObject mLoan;
};

/// A `HudPiece` that is reached through one of its components. False also when the template lacks that component.
template <class View>
class HudCell {
public:
    HudCell() = default;
    HudCell(std::string path, Transform* parent)
        : mPiece(std::move(path), parent), mView(mPiece.GetComponent<View>()) {}

    explicit operator bool() const { return static_cast<bool>(mView); }
    View* operator->() const { return &*mView; }

private:
    HudPiece mPiece;
    Ref<View> mView;
};

}  // namespace Quillory
