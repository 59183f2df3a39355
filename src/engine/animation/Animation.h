#pragma once

#include "engine/animation/Pose.h"

namespace Quillory {

/// `Default` is `Loop` or `Once`, depending on the clip. `Once` stops at the end; `ClampForever` holds the last pose
/// and still counts as playing.
enum class WrapMode { Default, Once, Loop, ClampForever };

/// Playback state of one clip in an `Animation`.
class AnimationState {
public:
    const AnimationClip& Clip() const { return *mBound.clip; }
    float Length() const { return mBound.Length(); }
    bool Loops() const { return wrapMode == WrapMode::Loop || (wrapMode == WrapMode::Default && Clip().loop); }
    void SetNormalizedTime(float part) { time = double(part) * Length(); }

    /// Seconds since the start of the clip. Keeps growing when the clip loops.
    double time = 0;
    float speed = 1;
    WrapMode wrapMode = WrapMode::Default;
    /// Whether the clip is playing.
    bool enabled = false;

private:
    friend class Animation;

    void Halt();

    std::string mName;
    BoundClip mBound;
    bool mIsBound = false;
    float mWeight = 1;
    /// Change of `mWeight` per second.
    float mFadeSpeed = 0;
};

/// Plays clips by name. They animate the component's object and its descendants, which keep the last pose when a clip
/// ends. Deactivating the object stops all clips.
class Animation final : public Component {
public:
    /// Whether the default clip starts each time the component is enabled.
    bool playAutomatically = true;
    /// Name of the default clip. If empty, the first clip is the default.
    std::string defaultClip;

    /// Adds a clip under the given name or, if that is empty, under the clip's own name. Replaces any clip with the
    /// same name.
    void AddClip(std::shared_ptr<const AnimationClip> clip, std::string name = {});
    /// Returns the state of a clip, or null for an unknown name. An empty name means the default clip. The pointer is
    /// valid as long as the component exists.
    AnimationState* State(std::string_view name = {});
    const AnimationClip* GetClip(std::string_view name = {});
    const std::vector<std::unique_ptr<AnimationState>>& States();

    /// Plays the clip from its current time and stops all others. Returns false if there is no such clip.
    bool Play(std::string_view name = {}) { return CrossFade(name, 0); }
    /// Plays the clip from its current time, while all others fade out over `seconds`. Returns false if there is no
    /// such clip.
    bool CrossFade(std::string_view name, float seconds);
    /// Stops and rewinds all clips.
    void Stop();
    /// Rewinds all clips, whether they are playing or not.
    void Rewind();
    /// Immediately applies the pose of the playing clips or, if none is playing, of the default clip.
    void Sample();

    bool IsPlaying();
    bool IsPlaying(std::string_view name);

    FIELDS(Animation, playAutomatically, defaultClip, mClips)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Step();
    void AutoplayIfPending();
    const BoundClip& BoundClipOf(AnimationState& state);
    void Mix();

    std::vector<ClipRef> mClips;
    /// Number of entries in `mClips` that have already been added to `mStates`.
    size_t mAddedClips = 0;
    std::vector<std::unique_ptr<AnimationState>> mStates;
    Pose mPose;
    EventQueue mEvents;
    /// Whether the default clip may still start automatically. Set when the component is enabled, and cleared in the
    /// next animation step at the latest.
    bool mAutoplayPending = false;
};

}  // namespace Quillory
