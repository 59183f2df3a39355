#pragma once

#include <memory>
#include <string_view>

namespace Quillory {

class PlayableDirector;

/// Behaviour of a clip on a script track. A new instance is created each time playback starts.
class TimelineBehaviour {
public:
    virtual ~TimelineBehaviour() = default;

    /// Called when playback starts.
    virtual void OnGraphStart() {}
    /// Called when playback ends.
    virtual void OnGraphStop() {}
    /// Called when the clip begins.
    virtual void OnBehaviourPlay() {}
    /// Called when the clip ends, or when playback ends during the clip.
    virtual void OnBehaviourPause() {}
    /// Called in every frame during the clip, after all other kinds of tracks. `time` is in seconds since the clip's
    /// start.
    virtual void PrepareFrame(float /*time*/) {}
};

/// A class that clips can refer to by name. It must have a method `CreatePlayable(PlayableDirector&)` that returns a
/// `std::unique_ptr<TimelineBehaviour>`.
struct TimelineClipClass {
    using Factory = std::unique_ptr<TimelineBehaviour> (*)(PlayableDirector&);

    TimelineClipClass(std::string_view name, Factory make);

    /// Returns null if the name is unknown.
    static Factory Find(std::string_view name);
};

}  // namespace Quillory

/// Registers a clip class. Put it at the end of the class's .cpp file.
#define REGISTER_TIMELINE_CLIP(Class)                                                                          \
    static const ::Quillory::TimelineClipClass Class##Registration(                                            \
        #Class, [](::Quillory::PlayableDirector& director) -> std::unique_ptr<::Quillory::TimelineBehaviour> { \
            return Class().CreatePlayable(director);                                                           \
        });
