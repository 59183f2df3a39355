#pragma once

#include "battle/weapons/timeline/TimelineDirector.h"
#include "core/managers/IManager.h"

namespace Quillory {

enum ETimelinePlayStatus { ETP_NotPlay = 1, ETP_Playing = 2, ETP_PlayEnd = 3 };

/// Plays the opening of a battle: the timeline on the object that is named like the scene.
class TimelineManager final : public IManager {
public:
    /// The registered manager; none until the launcher has made it.
    static TimelineManager* Instance();

    /// Whether the opening plays. While it does, the battle's camera rests.
    ETimelinePlayStatus m_kTimelineState = ETP_NotPlay;

    bool Init() override { return true; }
    void Terminate() override { ReleaseMemory(); }

    /// Plays the opening. None without a local player, and in a scene without such a timeline or a camera brain.
    std::shared_ptr<TimelineDirector> PlayTimeline();
    void StopTimeline(TimelineDirector* director);
    void ReleaseMemory();

private:
    std::shared_ptr<TimelineDirector> Process(SceneObject& object);

    /// The openings that play, by the instance id of their object.
    std::map<int32_t, std::shared_ptr<TimelineDirector>> mDirectors;
};

}  // namespace Quillory
