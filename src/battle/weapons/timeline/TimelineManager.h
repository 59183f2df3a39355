#pragma once

#include "battle/weapons/timeline/TimelineDirector.h"
#include "core/managers/IManager.h"

namespace Quillory {

enum ETimelinePlayStatus { ETP_NotPlay = 1, ETP_Playing = 2, ETP_PlayEnd = 3 };

/// Plays the opening sequence of a battle: the timeline on the object that has the same name as the scene.
class TimelineManager final : public IManager {
public:
    /// Returns the registered manager. Null until the launcher has created it.
    static TimelineManager* Instance();

    /// State of the opening sequence. While it is playing, `CameraSystem` doesn't move the camera.
    ETimelinePlayStatus m_kTimelineState = ETP_NotPlay;

    bool Init() override { return true; }
    void Terminate() override { ReleaseMemory(); }

    /// Plays the opening sequence. Returns null if there is no local player, or if the scene has no opening sequence or
    /// no `CameraBrain`.
    std::shared_ptr<TimelineDirector> PlayTimeline();
    /// Ends the opening sequence, and returns the camera to the game. Does nothing if `director` is null.
    void StopTimeline(TimelineDirector* director);
    void ReleaseMemory();

private:
    /// Returns the opening sequence on an object. On the first call, sets the sequence's cameras for the local player's
    /// camp. If something is missing, logs an error and returns null.
    std::shared_ptr<TimelineDirector> PrepareSequence(SceneObject& object);

    /// Opening sequences that were played, by the instance ID of their object.
    std::map<int32_t, std::shared_ptr<TimelineDirector>> mDirectors;
};

}  // namespace Quillory
