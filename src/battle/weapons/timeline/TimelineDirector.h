#pragma once

#include "engine/timeline/PlayableDirector.h"

namespace Quillory {

class VirtualCamera;

/// The timeline of a battle's opening. Once its player is gone, it counts as ended.
class TimelineDirector {
public:
    explicit TimelineDirector(PlayableDirector& playable);

    void SetBinding(const std::string& track, SceneObject* object);
    void ClearBinding(const std::string& track) { SetBinding(track, nullptr); }
    /// Lets the clip of that name on the track "cameraTrack" film through this camera.
    void SetShot(const std::string& clip, VirtualCamera& camera);

    void Play();
    void Stop();
    double GetDuration() const { return mPlayable ? mPlayable->Duration() : 0; }
    bool IsEnd() const { return !mPlayable || mPlayable->HasEnded(); }
    bool IsShowWaitTip() const { return !mPlayable || mPlayable->CurrentTime() >= 2 * GetDuration() / 3; }
    void ReleaseMemory() { mPlayable = nullptr; }

private:
    Ref<PlayableDirector> mPlayable;
    /// The names of the camera clips, by those without white space at their end.
    std::map<std::string, std::string> mTimelineClipMap;
};

}  // namespace Quillory
