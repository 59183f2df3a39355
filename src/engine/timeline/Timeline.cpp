#include "engine/timeline/Timeline.h"

#include "engine/animation/StrictRead.h"

namespace Quillory {

namespace {

struct TimelineTrackFile {
    std::string name;
    std::optional<TrackKind> kind;
    std::string object;
    std::vector<TimelineClip> clips;
    std::vector<Json> signals;

    FIELDS(TimelineTrackFile, name, kind, object, clips, signals)
};

struct TimelineFile {
    std::optional<float> duration;
    std::vector<TimelineTrackFile> tracks;

    FIELDS(TimelineFile, duration, tracks)
};

/// Checks the content of a track, and sorts its clips and signals by time.
TimelineTrack ReadTimelineTrack(TimelineTrackFile file) {
    const std::string location = "track \"" + file.name + "\"";
    if (!file.kind) throw Error(location + ": the kind is missing");
    const bool isSignalTrack = *file.kind == TrackKind::Signal;
    const bool hasWrongContent = isSignalTrack ? !file.clips.empty() : !file.signals.empty();
    if (hasWrongContent) {
        throw Error(location + ": only signal tracks can have signals, and they can't have clips");
    }
    TimelineTrack track{file.name, *file.kind, file.object, std::move(file.clips), {}};
    for (const TimelineClip& clip : track.clips) {
        for (const float seconds : {clip.start, clip.length.value_or(0), clip.blend}) CheckedSeconds(seconds, location);
    }
    for (const Json& signal : file.signals) track.signals.push_back(AnimationEvent::Read(signal));
    std::ranges::stable_sort(track.clips, {}, &TimelineClip::start);
    std::ranges::stable_sort(track.signals, {}, &AnimationEvent::time);
    return track;
}

/// Returns the end of the clip in seconds; nothing if the clip lasts until the end of the timeline.
std::optional<double> OwnEndOf(const TimelineClip& clip) {
    if (clip.length) return clip.start + *clip.length;
    if (const auto animation = clip.animation.Share()) return clip.start + animation->length;
    if (clip.sound) return clip.start + clip.sound->Length();
    return std::nullopt;
}

}  // namespace

Timeline::Timeline(const AssetSource& source) : name(source.title) {
    TimelineFile file = ReadStrictly<TimelineFile>(ParseStrictly(source.bytes), "timeline");
    if (file.duration) mDuration = CheckedSeconds(*file.duration, "duration");
    for (TimelineTrackFile& track : file.tracks) tracks.push_back(ReadTimelineTrack(std::move(track)));
}

double Timeline::Duration() const {
    if (mDuration) return *mDuration;
    double end = 0;
    for (const TimelineTrack& track : tracks) {
        // A clip without a length of its own lasts until the end of the timeline, so only its start counts.
        for (const TimelineClip& clip : track.clips) end = std::max(end, OwnEndOf(clip).value_or(clip.start));
        if (!track.signals.empty()) end = std::max<double>(end, track.signals.back().time);
    }
    return mDuration.emplace(end);
}

double Timeline::EndOf(const TimelineClip& clip) const {
    return OwnEndOf(clip).value_or(Duration());
}

REGISTER_ASSET(Timeline)

}  // namespace Quillory
