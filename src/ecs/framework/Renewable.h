#pragma once

#include <memory>

#include "engine/base/Life.h"

namespace Quillory {

/// Base of what serves many entities or battles in turn. Between two of them it is destroyed and constructed anew at
/// its address, so no field can leak into the next; callbacks, routines and references of the old one end.
class Renewable : public Tracked {
public:
    /// Lets `Renew` know the object's class; whoever makes the object calls it.
    template <class Class>
    static void Remember(Class& object) {
        static_cast<Renewable&>(object).mRenew = [](Renewable& self) { RenewAs(static_cast<Class&>(self)); };
    }

    template <class Class>
    static void RenewAs(Class& object) noexcept {
        std::destroy_at(&object);
        Remember(*std::construct_at(&object));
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
