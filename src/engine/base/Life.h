#pragma once

#include <cstdint>

namespace Quillory {

/// Whether an object still lives, told without touching it: its place in a table that is never freed, and the count
/// that the place had when the object took it.
class Life {
public:
    Life() = default;

    bool Alive() const { return mCount && *mCount == mStart; }
    bool operator==(const Life&) const = default;

private:
    friend class Tracked;

    const uint32_t* mCount = nullptr;
    uint32_t mStart = 0;
};

/// Base of every object that others may refer to longer than a call.
class Tracked {
public:
    Tracked();
    Tracked(const Tracked&) : Tracked() {}
    Tracked& operator=(const Tracked&) { return *this; }

    Life GetLife() const { return mLife; }
    bool Alive() const { return mLife.Alive(); }

protected:
    ~Tracked() { EndLife(); }

    /// From here on every reference reads "gone", though the object may be torn down later.
    void EndLife();

private:
    Life mLife;
};

}  // namespace Quillory
