#pragma once

#include <utility>

namespace Quillory {

/// Base of the scene's components that a message fills and whose system tells of it in the next fixed step. Several
/// messages between two steps are told once, with the last values.
class Announced {
public:
    bool IsNew() const { return mIsNew; }
    void SetIsNew(bool isNew) { mIsNew = isNew; }
    /// Whether there is news to tell; true once for each change.
    bool TakeNew() { return std::exchange(mIsNew, false); }

private:
    bool mIsNew = false;
};

}  // namespace Quillory
