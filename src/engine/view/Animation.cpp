/*
 * Plays keyframe clips by moving the transforms that their tracks name. Play selects a clip,
 * Update advances the time and ends or wraps it, and Sample writes the values that the tracks have
 * at that time. Sample depends on the stored clip and time alone, so it also works while nothing
 * is playing.
 */
#include "engine/view/Animation.h"

#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory {

Vector3 AnimationTrack::At(float time) const {
    if (keys.empty()) return {};
    const auto next = std::find_if(keys.begin(), keys.end(), [&](const AnimationKey& key) { return key.time > time; });
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    // This key's time is at most `time` and the next one's is greater, so the divisor below is
    // positive.
    const AnimationKey& last = next[-1];
    return Lerp(last.value, next->value, (time - last.time) / (next->time - last.time));
}

bool Animation::Play(std::string_view name) {
    const auto found = std::find_if(clips.begin(), clips.end(),
                                    [&](const AnimationClip& clip) { return name.empty() || clip.name == name; });
    if (found == clips.end()) return false;
    const size_t clip = found - clips.begin();
    // Playing the clip that is already running lets it continue instead of restarting it.
    if (clip != mClip || !mPlaying) mTime = 0;
    mClip = clip;
    mPlaying = true;
    return true;
}

void Animation::Stop() {
    mPlaying = false;
    mTime = 0;
}

void Animation::Sample() const {
    if (mClip >= clips.size()) return;
    for (const AnimationTrack& track : clips[mClip].tracks) {
        Transform* moved = track.path.empty() ? &GetTransform() : GetTransform().Find(track.path);
        if (!moved) continue;
        const Vector3 value = track.At(mTime);
        if (track.property == "position") moved->SetLocalPosition(value);
        else if (track.property == "rotation") moved->SetLocalRotation(Quaternion::Euler(value));
        else if (track.property == "scale") moved->SetLocalScale(value);
    }
}

void Animation::Start() {
    if (playAutomatically) Play();
}

void Animation::Update() {
    if (!mPlaying || mClip >= clips.size()) return;
    const AnimationClip& clip = clips[mClip];
    mTime += Time::DeltaTime();
    if (mTime >= clip.length) {
        // A loop of length 0 ends at once, as fmod would return NaN. With length 2, a time of 2.5
        // wraps to 0.5; without a loop it stays at 2, so the last pose is still sampled.
        mPlaying = clip.loop && clip.length > 0;
        mTime = mPlaying ? std::fmod(mTime, clip.length) : clip.length;
    }
    Sample();
}

REGISTER_COMPONENT(Animation)

}  // namespace Quillory
