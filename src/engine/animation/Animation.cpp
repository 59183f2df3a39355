#include "engine/animation/Animation.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/StageMembers.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

/// Returns whether playback has reached the point where it stops: the end of the clip or, when playing backwards, its
/// start.
bool HasEnded(const AnimationState& state) {
    if (state.Loops() || state.wrapMode == WrapMode::ClampForever) return false;
    return state.speed < 0 ? state.time <= kClipSlack : state.time + kClipSlack >= state.Length();
}

}  // namespace

void AnimationState::Halt() {
    enabled = false;
    time = 0;
    mWeight = 1;
    mFadeSpeed = 0;
}

void Animation::AddClip(std::shared_ptr<const AnimationClip> clip, std::string name) {
    if (!clip) return;
    if (name.empty()) name = clip->name;
    // `States` first adds the clips of the field `clips`, because the new clip may replace one of them.
    const auto& states = States();
    const auto found = std::ranges::find(states, name, &AnimationState::mName);
    AnimationState& state = found == states.end() ? *mStates.emplace_back(std::make_unique<AnimationState>()) : **found;
    state = {};
    state.mName = std::move(name);
    state.mBound.clip = std::move(clip);
}

const std::vector<std::unique_ptr<AnimationState>>& Animation::States() {
    // `AddClip` calls this function again, so mark the clips as added first.
    const size_t firstNew = std::exchange(mAddedClips, mClips.size());
    for (size_t i = firstNew; i < mClips.size(); ++i) AddClip(mClips[i].Share());
    return mStates;
}

AnimationState* Animation::State(std::string_view name) {
    if (name.empty()) name = defaultClip;
    for (const auto& state : States()) {
        if (name.empty() || state->mName == name) return state.get();
    }
    return nullptr;
}

const AnimationClip* Animation::GetClip(std::string_view name) {
    const AnimationState* state = State(name);
    return state ? &state->Clip() : nullptr;
}

bool Animation::CrossFade(std::string_view name, float seconds) {
    AnimationState* wanted = State(name);
    if (!wanted) return false;
    mAutoplayPending = false;  // The default clip must no longer start automatically.

    bool isAnyFadingOut = false;
    for (const auto& other : mStates) {
        if (other.get() == wanted || !other->enabled) continue;
        if (seconds > 0) {
            other->mFadeSpeed = -1 / seconds;
            isAnyFadingOut = true;
        } else {
            other->Halt();  // Stops and rewinds the clip.
        }
    }

    if (isAnyFadingOut) {
        // If the clip is already playing, it fades in from its current weight.
        if (!wanted->enabled) wanted->mWeight = 0;
        wanted->mFadeSpeed = 1 / seconds;
    } else {
        // Nothing fades out, so show the clip immediately.
        wanted->mWeight = 1;
        wanted->mFadeSpeed = 0;
    }
    wanted->enabled = true;
    return true;
}

void Animation::Stop() {
    mAutoplayPending = false;
    for (const auto& state : mStates) state->Halt();
}

void Animation::Rewind() {
    for (const auto& state : mStates) state->time = 0;
}

bool Animation::IsPlaying() {
    AutoplayIfPending();
    return std::ranges::any_of(mStates, &AnimationState::enabled);
}

bool Animation::IsPlaying(std::string_view name) {
    AutoplayIfPending();
    const AnimationState* state = State(name);
    return state && state->enabled;
}

void Animation::Sample() {
    if (std::ranges::any_of(States(), &AnimationState::enabled)) {
        Mix();
    } else if (AnimationState* state = State()) {
        mPose.Add(BoundClipOf(*state), TimeInClip(state->time, state->Length(), state->Loops()), /*weight=*/1);
        mPose.EndLayer();
    }
    mPose.Apply(Pose::Unanimated::Keep);
}

void Animation::OnEnable() {
    StageMembers<FrameStage::Animation, Animation, &Animation::Step>::Join(*this);
    mAutoplayPending = std::ranges::none_of(mStates, &AnimationState::enabled);
}

void Animation::OnDisable() {
    mAutoplayPending = false;
    if (!Object().ActiveInHierarchy()) Stop();
}

void Animation::AutoplayIfPending() {
    // Start here instead of in `OnEnable`: code that adds the component can only set `playAutomatically` after
    // `OnEnable` has run.
    if (std::exchange(mAutoplayPending, false) && playAutomatically && !IsPlaying()) Play();
}

/// Returns the clip with the objects that it animates. Looks the objects up on the first call.
const BoundClip& Animation::BoundClipOf(AnimationState& state) {
    if (!state.mIsBound) {
        state.mIsBound = true;
        state.mBound = mPose.Bind(state.mBound.clip, Object());
        mEvents.Reserve(state.Clip());
    }
    return state.mBound;
}

/// Adds all playing clips to the pose.
void Animation::Mix() {
    for (const auto& state : mStates) {
        if (state->enabled)
            mPose.Add(BoundClipOf(*state), TimeInClip(state->time, state->Length(), state->Loops()), state->mWeight);
    }
    mPose.EndLayer();
}

/// Called in each frame.
void Animation::Step() {
    if (!IsPlaying()) return;
    const float step = Time::DeltaTime();
    for (const auto& state : mStates) {
        if (!state->enabled) continue;
        const double from = state->time;
        state->time += step * state->speed;
        if (HasEnded(*state)) {
            // Because of rounding errors, a clip already counts as ended if its time is up to `kClipSlack` short of the
            // end. Set it to the end, so that events there are sent, too.
            const bool isBackwards = state->speed < 0;
            state->time = isBackwards ? std::min(state->time, 0.0) : std::max<double>(state->time, state->Length());
        }
        mEvents.Collect(BoundClipOf(*state).clip, from, state->time, state->Loops());
        state->mWeight = Clamp01(state->mWeight + state->mFadeSpeed * step);
    }
    Mix();

    // Stop clips only after mixing, so that the pose includes their last moment.
    for (const auto& state : mStates) {
        if (!state->enabled) continue;
        const bool hasFadedOut = state->mFadeSpeed < 0 && state->mWeight == 0;
        if (HasEnded(*state) || hasFadedOut) state->Halt();
    }

    // The objects keep the last pose of clips that have ended. Both calls may run code of other components, which may
    // even destroy this one.
    mPose.Apply(Pose::Unanimated::Keep);
    if (Alive()) mEvents.Send(&Object());
}

REGISTER_COMPONENT(Animation)

}  // namespace Quillory
