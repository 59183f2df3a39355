#pragma once

#include "engine/timeline/PlayableDirector.h"

namespace Quillory {

class VirtualCamera;

/// Controls the timeline of a battle's opening sequence. If the `PlayableDirector` is destroyed, the sequence is
/// considered finished.
class TimelineDirector {
public:
    /// Logs an error if the timeline or its track "cameraTrack" is missing.
    explicit TimelineDirector(PlayableDirector& playable);

    void SetBinding(const std::string& track, SceneObject* object);
    void ClearBinding(const std::string& track) { SetBinding(track, nullptr); }
    /// Sets the camera for a clip of the track "cameraTrack".
    void SetShot(const std::string& clip, VirtualCamera& camera);

    void Play();
    void Stop();
    double GetDuration() const { return mPlayable ? mPlayable->Duration() : 0; }
    bool IsEnd() const { return !mPlayable || mPlayable->HasEnded(); }
    bool IsShowWaitTip() const { return !mPlayable || mPlayable->CurrentTime() >= 2 * GetDuration() / 3; }
    void ReleaseMemory() { mPlayable = nullptr; }

private:
    Ref<PlayableDirector> mPlayable;
    /// Full names of the camera clips, keyed by the names without trailing white space.
    std::map<std::string, std::string> mTimelineClipMap;
};

}  // namespace Quillory
