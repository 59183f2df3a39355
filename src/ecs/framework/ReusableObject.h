#pragma once

#include <memory>

#include "engine/base/LifeHandle.h"

namespace Quillory {

/// Base class of reused objects: a component serves many entities, a system many battles. Before each reuse, the object
/// is destroyed and reconstructed at the same address, so that no field keeps its old value. This also ends the
/// object's callbacks and routines, and `Ref`s to it become null.
class ReusableObject : public Tracked {
public:
    /// Stores the object's class for `Reconstruct`. Must be called after each construction.
    template <class Class>
    static void StoreClass(Class& object) {
        static_cast<ReusableObject&>(object).mReconstruct = [](ReusableObject& self) {
            ReconstructAs(static_cast<Class&>(self));
        };
    }

    template <class Class>
    static void ReconstructAs(Class& object) noexcept {
        std::destroy_at(&object);
        StoreClass(*std::construct_at(&object));
    }

protected:
    ~ReusableObject() = default;

private:
    friend class ContextBase;

    void Retire() { EndLife(); }
    void Reconstruct() { mReconstruct(*this); }

    void (*mReconstruct)(ReusableObject&) = nullptr;
};

}  // namespace Quillory
