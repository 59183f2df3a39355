#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/StableList.h"

namespace Quillory {

/// Calls registered callbacks once per frame or once per fixed step, while a battle runs and isn't paused. Meant for
/// code outside the systems. Adding the same callback again has no effect. Callbacks added during an update are first
/// called in the next one; removed callbacks are no longer called. A callback is also removed when its object is
/// destroyed.
class GameCoreSchedule {
public:
    /// Receives the length of the frame or step in seconds.
    using Updator = OwnedDelegate<void(float)>;

    /// Returns the duration of the last fixed step in seconds.
    static float fixedDeltaTime();
    /// Returns the duration of the last frame in seconds.
    static float frameDeltaTime();
    /// Returns the total duration of this battle's fixed steps in seconds.
    static float fixedTime();
    /// Returns the total duration of this battle's frames in seconds.
    static float frameTime();

    /// Resets the four durations above for a new battle. Keeps the callbacks.
    void Init();
    void Terminate();

    void AddFrameUpdator(const Updator& callback);
    void RemoveFrameUpdator(const Updator& callback);
    void AddFixedUpdator(const Updator& callback);
    void RemoveFixedUpdator(const Updator& callback);

    void FrameUpdate();
    void FixedUpdate();

private:
    StableList<Updator> mFrameUpdates, mFixedUpdates;
};

}  // namespace Quillory
