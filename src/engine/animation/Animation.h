#pragma once

#include "engine/animation/Pose.h"

namespace Quillory {

/// `Default` is `Loop` or `Once`, as the clip says. `Once` stops at the end, `ClampForever` plays the end on.
enum class WrapMode { Default, Once, Loop, ClampForever };

/// Where one clip of an `Animation` stands.
class AnimationState {
public:
    const AnimationClip& Clip() const { return *mBound.clip; }
    float Length() const { return mBound.Length(); }
    bool Loops() const { return wrapMode == WrapMode::Loop || (wrapMode == WrapMode::Default && Clip().loop); }
    void SetNormalizedTime(float part) { time = double(part) * Length(); }

    /// Seconds; it counts on over the laps of a loop.
    double time = 0;
    float speed = 1;
    WrapMode wrapMode = WrapMode::Default;
    /// It plays.
    bool enabled = false;

private:
    friend class Animation;

    void Halt();

    std::string mName;
    BoundClip mBound;
    bool mIsBound = false;
    float mWeight = 1;
    /// Of the weight, a second.
    float mFade = 0;
};

/// Plays clips by name on the objects at and below its own, which keep the last pose. Switching its object off stops
/// all clips.
class Animation final : public Component {
public:
    /// The default clip starts whenever the component is switched on.
    bool playAutomatically = true;
    /// Without it, the first clip.
    std::string defaultClip;

    /// Under its own name unless one is given; it replaces a clip of that name.
    void AddClip(std::shared_ptr<const AnimationClip> clip, std::string name = {});
    /// Without a name, that of the default clip. None for an unknown one; it lasts as long as the component.
    AnimationState* State(std::string_view name = {});
    const AnimationClip* GetClip(std::string_view name = {});
    const std::vector<std::unique_ptr<AnimationState>>& States();

    /// From where the clip stands; the others stop. False when there is no such clip.
    bool Play(std::string_view name = {}) { return CrossFade(name, 0); }
    /// The same, while the others fade out.
    bool CrossFade(std::string_view name, float seconds);
    /// Stopping also rewinds.
    void Stop();
    /// All clips, playing or not.
    void Rewind();
    /// Puts the objects where the playing clips have them now; when none plays, where the default clip has.
    void Sample();

    bool IsPlaying();
    bool IsPlaying(std::string_view name);

    FIELDS(Animation, playAutomatically, defaultClip, mClips)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Step();
    void PlayIfDue();
    const BoundClip& Bound(AnimationState& state);
    void Mix();

    std::vector<ClipRef> mClips;
    /// How many of them have become states.
    size_t mTaken = 0;
    std::vector<std::unique_ptr<AnimationState>> mStates;
    Pose mPose;
    EventQueue mEvents;
    /// It was switched on, and nobody has told it since what to play.
    bool mDue = false;
};

}  // namespace Quillory
