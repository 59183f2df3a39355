#pragma once

#include <cstdint>

namespace Quillory {

/// Tells whether an object still exists, without accessing the object. Each object has a slot in a table that is never
/// freed, and the slot's counter changes when the object is destroyed.
class LifeHandle {
public:
    LifeHandle() = default;

    bool Alive() const { return mCount && *mCount == mStart; }
    bool operator==(const LifeHandle&) const = default;

private:
    friend class Tracked;

    const uint32_t* mCount = nullptr;
    uint32_t mStart = 0;
};

/// Base class of objects that a `Ref` or `Delegate` can refer to safely: both notice when the object is destroyed.
class Tracked {
public:
    Tracked();
    Tracked(const Tracked&) : Tracked() {}
    Tracked& operator=(const Tracked&) { return *this; }

    LifeHandle GetLifeHandle() const { return mLife; }
    bool Alive() const { return mLife.Alive(); }

protected:
    ~Tracked() { EndLife(); }

    /// Makes all references report the object as destroyed, although its destructor may run later.
    void EndLife();

private:
    LifeHandle mLife;
};

}  // namespace Quillory
