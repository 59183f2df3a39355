#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/StableList.h"

namespace Quillory {

/// Calls what is no system once a frame or once a fixed step, while a battle runs and is not paused. A callback has one
/// place in each of the two lists. Those that are added during a run start with the next one; a removed one is not
/// called any more.
class GameCoreSchedule {
public:
    /// Gets the length of the step in seconds.
    using Updator = OwnedDelegate<void(float)>;

    /// Lengths of the last step and frame, and what the steps and frames of this battle add up to, in seconds.
    static float fixedDeltaTime();
    static float frameDeltaTime();
    static float fixedTime();
    static float frameTime();

    /// Starts a battle: the times begin anew, the callbacks stay.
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
