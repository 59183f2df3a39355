#pragma once

#include <memory>
#include <string_view>

namespace Quillory {

class PlayableDirector;

/// What a clip of a script track does; one is made for each play.
class TimelineBehaviour {
public:
    virtual ~TimelineBehaviour() = default;

    /// The play begins and ends.
    virtual void OnGraphStart() {}
    virtual void OnGraphStop() {}
    /// The clip begins and ends; the end of the play ends it too.
    virtual void OnBehaviourPlay() {}
    virtual void OnBehaviourPause() {}
    /// Each frame of the clip, after all other kinds of tracks; `time` is seconds into the clip.
    virtual void PrepareFrame(float /*time*/) {}
};

/// A class that clips name. It has `std::unique_ptr<TimelineBehaviour> CreatePlayable(PlayableDirector&)`.
struct TimelineClipClass {
    using Factory = std::unique_ptr<TimelineBehaviour> (*)(PlayableDirector&);

    TimelineClipClass(std::string_view name, Factory make);

    /// None for an unknown name.
    static Factory Find(std::string_view name);
};

}  // namespace Quillory

/// Ends the .cpp of a clip class.
#define REGISTER_TIMELINE_CLIP(Class)                                                                          \
    static const ::Quillory::TimelineClipClass Class##Registration(                                            \
        #Class, [](::Quillory::PlayableDirector& director) -> std::unique_ptr<::Quillory::TimelineBehaviour> { \
            return Class().CreatePlayable(director);                                                           \
        });
