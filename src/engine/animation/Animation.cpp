#include "engine/animation/Animation.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/StageMembers.h"
#include "engine/time/Time.h"

namespace Quillory {

void AnimationState::Halt() {
    enabled = false;
    time = 0;
    mWeight = 1;
    mFadeSpeed = 0;
}

void Animation::AddClip(std::shared_ptr<const AnimationClip> clip, std::string name) {
    if (!clip) return;
    if (name.empty()) name = clip->name;
    const auto found = std::ranges::find(States(), name, &AnimationState::mName);
    AnimationState& state =
        found == mStates.end() ? *mStates.emplace_back(std::make_unique<AnimationState>()) : **found;
    state = {};
    state.mName = std::move(name);
    state.mBound.clip = std::move(clip);
}

const std::vector<std::unique_ptr<AnimationState>>& Animation::States() {
    for (size_t i = std::exchange(mAddedClips, mClips.size()); i < mClips.size(); ++i) AddClip(mClips[i].Share());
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
    mAutoplayPending = false;
    bool fades = false;
    for (const auto& other : mStates) {
        if (other.get() == wanted) continue;
        if (other->enabled && seconds > 0) {
            other->mFadeSpeed = -1 / seconds;
            fades = true;
        } else if (other->enabled) {
            other->Halt();
        }
    }
    if (!fades || !wanted->enabled) wanted->mWeight = fades ? 0 : 1;
    wanted->mFadeSpeed = fades ? 1 / seconds : 0;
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
        mPose.Add(Bound(*state), TimeInClip(state->time, state->Length(), state->Loops()), 1);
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

const BoundClip& Animation::Bound(AnimationState& state) {
    if (!std::exchange(state.mIsBound, true)) {
        state.mBound = mPose.Bind(state.mBound.clip, Object());
        mEvents.Reserve(state.Clip());
    }
    return state.mBound;
}

void Animation::Mix() {
    for (const auto& state : mStates) {
        if (state->enabled)
            mPose.Add(Bound(*state), TimeInClip(state->time, state->Length(), state->Loops()), state->mWeight);
    }
    mPose.EndLayer();
}

void Animation::Step() {
    if (!IsPlaying()) return;
    const float step = Time::DeltaTime();
    const auto over = [](const AnimationState& state) {
        if (state.Loops() || state.wrapMode == WrapMode::ClampForever) return false;
        return state.speed < 0 ? state.time <= kClipSlack : state.time + kClipSlack >= state.Length();
    };
    for (const auto& state : mStates) {
        if (!state->enabled) continue;
        const double from = state->time;
        state->time += step * state->speed;
        if (over(*state))
            state->time =
                state->speed < 0 ? std::min(state->time, 0.0) : std::max<double>(state->time, state->Length());
        mEvents.Collect(Bound(*state).clip, from, state->time, state->Loops());
        state->mWeight = Clamp01(state->mWeight + state->mFadeSpeed * step);
    }
    Mix();
    for (const auto& state : mStates) {
        if (state->enabled && (over(*state) || (state->mFadeSpeed < 0 && state->mWeight == 0))) state->Halt();
    }
    mPose.Apply(Pose::Unanimated::Keep);
    if (Alive()) mEvents.Send(&Object());
}

REGISTER_COMPONENT(Animation)

}  // namespace Quillory
