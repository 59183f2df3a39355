#pragma once

#include <memory>

#include "engine/base/Life.h"

namespace Quillory {

/// Base class of reused objects: a component serves many entities, a system many battles. Before each reuse, the object
/// is destroyed and reconstructed at the same address, so that no field keeps its old value. This also ends the
/// object's callbacks and routines, and `Ref`s to it become null.
class Renewable : public Tracked {
public:
    /// Stores the object's class for `Renew`. Must be called after each construction.
    template <class Class>
    static void StoreClass(Class& object) {
        static_cast<Renewable&>(object).mRenew = [](Renewable& self) { RenewAs(static_cast<Class&>(self)); };
    }

    template <class Class>
    static void RenewAs(Class& object) noexcept {
        std::destroy_at(&object);
        StoreClass(*std::construct_at(&object));
    }

protected:
    ~Renewable() = default;

private:
    friend class ContextBase;

    void Retire() { EndLife(); }
    void Renew() { mRenew(*this); }

    void (*mRenew)(Renewable&) = nullptr;
};

}  // namespace Quillory
