#pragma once

#include <utility>

namespace Quillory {

/// Base class for scene components whose values come from messages. In the next fixed step, an `AnnouncingSystem`
/// raises events for the new values. If several messages arrive before that, only the last values are announced.
class Announceable {
public:
    bool IsNew() const { return mIsNew; }
    void SetIsNew(bool isNew) { mIsNew = isNew; }
    /// Returns whether there are new values, and marks them as announced.
    bool ConsumeNew() { return std::exchange(mIsNew, false); }

private:
    bool mIsNew = false;
};

}  // namespace Quillory
