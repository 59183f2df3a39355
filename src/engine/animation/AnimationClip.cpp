#include "engine/animation/AnimationClip.h"

#include "engine/content/EnumNames.h"
#include "engine/content/ReadMethodArgument.h"
#include <numeric>

#include "engine/animation/StrictRead.h"

namespace Quillory {

/// `Smooth` passes through the keys without slowing down; `InOut` eases in and out at each key.
enum class KeyEase { Linear, Step, Smooth, InOut };
ENUM_NAMES(KeyEase, "linear", "step", "smooth", "inOut")

namespace {

using TrackKey = AnimationTrack::Key;

struct ClipFile {
    std::string name;
    std::optional<float> length;
    bool loop = false;
    KeyEase ease = KeyEase::Linear;
    Json tracks;
    std::vector<Json> events;

    FIELDS(ClipFile, name, length, loop, ease, tracks, events)
};

struct TrackFile {
    std::optional<KeyEase> ease;
    Json keys;

    FIELDS(TrackFile, ease, keys)
};

struct EventFile {
    float time = 0;
    std::string call;
    Json with;

    FIELDS(EventFile, time, call, with)
};

/// Reads the value of a key: a number, a boolean, a colour string or a list of up to four numbers. Returns how many
/// numbers the value has.
int ReadKeyValue(const Json& json, AnimationTrack::Value& value, const std::string& location) {
    std::vector<float> numbers;
    if (const bool* flag = std::get_if<bool>(&json.value)) {
        numbers = {*flag ? 1.0f : 0.0f};
    } else if (json.Text()) {
        const Color color = ReadStrictly<Color>(json, location);
        numbers = {color.r, color.g, color.b, color.a};
    } else {
        numbers = json.Array() ? ReadStrictly<std::vector<float>>(json, location)
                               : std::vector{ReadStrictly<float>(json, location)};
    }
    constexpr float kMaxNumber = 1e12f;
    // False for NaN, too.
    const bool isInRange = std::ranges::all_of(numbers, [](float number) { return std::abs(number) <= kMaxNumber; });
    if (numbers.empty() || numbers.size() > value.size() || !isInRange)
        throw Error(location + ": a value must have one to four numbers");
    std::ranges::copy(numbers, value.begin());
    return static_cast<int>(numbers.size());
}

/// Reads a key and appends it to the track. Returns whether the key specifies its own slopes.
bool ReadTrackKey(const Json& json, AnimationTrack& track, const std::string& location) {
    const Json::List* parts = json.Array();
    if (!parts || (parts->size() != 2 && parts->size() != 4))
        throw Error(location + ": a key must be [time, value] or [time, value, slope in, slope out]");
    TrackKey key{CheckedSeconds(ReadStrictly<float>(parts->front(), location), location)};
    if (!track.keys.empty() && key.time <= track.keys.back().time)
        throw Error(location + ": the times of the keys must rise");

    const int width = ReadKeyValue((*parts)[1], key.value, location);
    // The track's first value determines how many numbers the others need.
    if (track.keys.empty()) track.width = width;
    const auto checkWidth = [&](int numbers) {
        if (numbers != track.width) throw Error(location + ": all values must have as many numbers as the first one");
    };
    checkWidth(width);
    const bool hasSlopes = parts->size() == 4;
    if (hasSlopes) {
        checkWidth(ReadKeyValue((*parts)[2], key.in, location));
        checkWidth(ReadKeyValue((*parts)[3], key.out, location));
    }

    // A flag can't change gradually.
    const bool isFlag = std::holds_alternative<bool>((*parts)[1].value);
    if (isFlag) track.interpolation = AnimationTrack::Interpolation::Step;
    track.keys.push_back(key);
    return hasSlopes;
}

/// Sets the key's slopes to the average slope of the two segments next to it. If the first and last values are equal,
/// the clip may be meant to loop. The first and the last key then get the same slope, so that the loop has no jerk.
/// There must be at least two keys.
void SmoothKey(std::vector<TrackKey>& keys, size_t index) {
    // Segment i connects the keys i and i + 1. The first and the last key only have one segment next to them. The other
    // one is at the opposite end of a closed loop; otherwise, use the same segment twice.
    const size_t firstSegment = 0, lastSegment = keys.size() - 2;
    const bool isClosedLoop = keys.front().value == keys.back().value;
    const size_t beforeFirstKey = isClosedLoop ? lastSegment : firstSegment;
    const size_t afterLastKey = isClosedLoop ? firstSegment : lastSegment;
    const size_t segmentBefore = index > 0 ? index - 1 : beforeFirstKey;
    const size_t segmentAfter = index <= lastSegment ? index : afterLastKey;

    // The slopes of a vector or colour are calculated separately for each of its numbers.
    for (size_t n = 0; n < keys[index].value.size(); ++n) {
        const auto slopeOf = [&](size_t segment) {
            const TrackKey &start = keys[segment], &end = keys[segment + 1];
            return (end.value[n] - start.value[n]) / (end.time - start.time);
        };
        const float mean = (slopeOf(segmentBefore) + slopeOf(segmentAfter)) / 2;
        // The slope may be infinite if two keys are extremely close to each other.
        keys[index].in[n] = keys[index].out[n] = std::isfinite(mean) ? mean : 0;
    }
}

/// Negates quaternions where necessary, so that interpolation between two keys takes the shorter path. A quaternion and
/// its negative are the same rotation.
void AlignRotations(std::vector<TrackKey>& keys) {
    for (size_t i = 1; i < keys.size(); ++i) {
        TrackKey& key = keys[i];
        if (std::inner_product(key.value.begin(), key.value.end(), keys[i - 1].value.begin(), 0.0f) >= 0) continue;
        for (AnimationTrack::Value* value : {&key.value, &key.in, &key.out}) {
            for (float& number : *value) number = -number;
        }
    }
}

/// Throws `Error` if an object has no property with the track's name and number of values.
void CheckTrackProperty(const AnimationTrack& track, const std::string& location) {
    const std::string& name = track.property;
    const int width = track.width;
    // Properties of components, such as "Image.color", are only checked when the clip is bound to objects.
    const bool isOfComponent = name.find('.') != name.npos;
    if (isOfComponent) return;

    const bool isValid = (name == "position" && width == 3) || (name == "rotation" && width >= 3) ||
                         (name == "scale" && (width == 1 || width == 3)) || (name == "active" && width == 1);
    if (!isValid) throw Error(Format("{0}: there is no property with this name and {1} numbers", location, width));
}

/// Sets how the track changes between its keys. `hasSlopes` says for each key whether the file contains its slopes.
void SetInterpolation(AnimationTrack& track, KeyEase ease, const std::vector<bool>& hasSlopes) {
    const bool hasAnySlopes = std::ranges::count(hasSlopes, true) > 0;
    if (ease == KeyEase::Step || track.interpolation == AnimationTrack::Interpolation::Step) {
        track.interpolation = AnimationTrack::Interpolation::Step;
    } else if (ease != KeyEase::Linear || hasAnySlopes) {
        // The whole track is a curve, so all keys need slopes. Calculate those that the file doesn't contain. With
        // `InOut`, they stay 0, which slows the value down before and after each key.
        track.interpolation = AnimationTrack::Interpolation::Cubic;
        const bool smooths = ease != KeyEase::InOut && track.keys.size() > 1;
        for (size_t i = 0; smooths && i < track.keys.size(); ++i) {
            if (!hasSlopes[i]) SmoothKey(track.keys, i);
        }
    }
}

/// Reads a track: an object with `ease` and `keys`, or only the keys. If the track doesn't set `ease`, it uses that of
/// the clip.
AnimationTrack ReadTrack(const std::string& path, const std::string& property, const Json& json, KeyEase clipEase) {
    const std::string location = path + ": " + property;
    const TrackFile file =
        json.Object() ? ReadStrictly<TrackFile>(json, location) : TrackFile{.ease = {}, .keys = json};
    const KeyEase ease = file.ease.value_or(clipEase);

    // Instead of a list of keys, the file may contain a single value. This is the same as one key at the time 0.
    const Json::List* list = file.keys.Array();
    const bool isSingleValue = !list || list->empty() || !list->front().Array();
    const Json::List keys = isSingleValue ? Json::List{Json(Json::List{0.0, file.keys})} : *list;

    AnimationTrack track{.path = path, .property = property};
    std::vector<bool> hasSlopes;
    for (const Json& key : keys) hasSlopes.push_back(ReadTrackKey(key, track, location));
    CheckTrackProperty(track, location);
    const bool hasQuaternions = property == "rotation" && track.width == 4;
    if (hasQuaternions) AlignRotations(track.keys);  // Take the shorter path between two keys.
    SetInterpolation(track, ease, hasSlopes);
    return track;
}

}  // namespace

AnimationTrack::Value AnimationTrack::At(float time) const {
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return next->value;
    const Key& last = next[-1];
    if (next == keys.end() || interpolation == Interpolation::Step) return last.value;

    // Between the two keys, `t` grows from 0 to 1.
    const float span = next->time - last.time, t = (time - last.time) / span;
    Value value;
    if (interpolation == Interpolation::Linear) {
        for (size_t n = 0; n < 4; ++n) value[n] = last.value[n] + (next->value[n] - last.value[n]) * t;
        return value;
    }
    // Cubic Hermite spline through both keys, with the slope `last.out` at the first one and `next->in` at the second.
    const float rise = t * t * (3 - 2 * t), leave = t * (1 - t) * (1 - t) * span, arrive = t * t * (t - 1) * span;
    for (size_t n = 0; n < 4; ++n) {
        value[n] = last.value[n] + (next->value[n] - last.value[n]) * rise + last.out[n] * leave + next->in[n] * arrive;
    }
    return value;
}

AnimationEvent AnimationEvent::Read(const Json& json) {
    EventFile file = ReadStrictly<EventFile>(json, "event");
    if (file.call.empty()) throw Error("event: \"call\" must be the name of a method");
    return {CheckedSeconds(file.time, file.call), file.call, ReadMethodArgument(file.with)};
}

Json AnimationEvent::Write() const {
    // If the argument is an integer, store `number` instead of `real`: a float can't represent every integer.
    const double number = argument.real == float(argument.number) ? double(argument.number) : double(argument.real);
    return Json::Members{
        {"time", double(time)}, {"call", call}, {"with", argument.text.empty() ? Json(number) : Json(argument.text)}};
}

AnimationClip::AnimationClip(const AssetSource& source)
    : AnimationClip(ParseStrictly(source.bytes), std::string(source.title)) {}

AnimationClip::AnimationClip(const Json& json, std::string title) {
    const ClipFile file = ReadStrictly<ClipFile>(json, "clip");
    name = file.name.empty() ? std::move(title) : file.name;
    loop = file.loop;
    for (const auto& [path, properties] : MembersOf(file.tracks, "tracks")) {
        for (const auto& [property, keys] : MembersOf(properties, path)) {
            tracks.push_back(ReadTrack(path, property, keys, file.ease));
            length = std::max(length, tracks.back().keys.back().time);
        }
    }
    for (const Json& event : file.events) events.push_back(AnimationEvent::Read(event));
    std::ranges::stable_sort(events, {}, &AnimationEvent::time);

    // By default, the clip ends with its last key or event.
    const float lastEvent = events.empty() ? 0 : events.back().time;
    length = CheckedSeconds(file.length.value_or(std::max(length, lastEvent)), "length");
    if (lastEvent > length) throw Error(events.back().call + ": the event is after the end of the clip");
}

void AnimationClip::EventsBetween(double from, double to, bool loops,
                                  std::vector<const AnimationEvent*>& passed) const {
    if (events.empty() || from == to) return;
    // Playing backwards is the same as playing the mirrored clip forwards.
    const bool backwards = to < from;
    if (backwards) {
        from = length - from;
        to = length - to;
    }

    // Adds the events from `from` to just before `end`, in a lap (one run through the clip) that starts at `lapStart`.
    const auto addEvents = [&](double lapStart, double end) {
        for (size_t i = 0; i < events.size(); ++i) {
            const AnimationEvent& event = events[backwards ? events.size() - 1 - i : i];
            const double time = lapStart + (backwards ? double(length) - event.time : event.time);
            if (from <= time && time < end) passed.push_back(&event);
        }
    };
    if (loops && length > 0) {
        // Each event is sent at most once, even if playback passes several laps. So look at one lap's length at most.
        const double end = std::min(to, from + length);
        // This range starts in `lap` and may continue in the next one. It can also contain events of the previous lap:
        // an event at the very end of the clip has the same time as the start of the next lap.
        const double lap = std::floor(from / length);
        for (const int offset : {-1, 0, 1}) addEvents((lap + offset) * length, end);
    } else if (from < length || from == 0) {
        // If playback reaches the end of the clip, the events at the end are included. A clip with the length 0 ends as
        // soon as it starts.
        addEvents(/*lapStart=*/0, to < length ? to : INFINITY);
    }
}

ClipRef ClipRef::Read(const Json& json, const std::string& title) {
    ClipRef result;
    if (json.Object()) {
        result.mAsset = std::make_shared<const AnimationClip>(json, title);
        result.mText = std::make_shared<const Json>(json);
    } else {
        result.mAsset = ReadStrictly<AssetRef<AnimationClip>>(json, title);
    }
    return result;
}

Json ClipRef::Write() const {
    return mText ? *mText : FieldValue<AssetRef<AnimationClip>>::Write(mAsset, {});
}

bool FieldValue<ClipRef>::Read(const Json& json, ClipRef& value, FieldContext& context) {
    if (!json.Object()) return FieldValue<AssetRef<AnimationClip>>::Read(json, (value = {}).mAsset, context);
    try {
        value = ClipRef::Read(json, "clip");
    } catch (const Error& error) {
        context.ReportError(error.what());
    }
    return true;
}

REGISTER_ASSET(AnimationClip)

}  // namespace Quillory
