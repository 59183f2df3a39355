#include "engine/animation/Animator.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/StageMembers.h"
#include "engine/time/Time.h"

namespace Quillory {

void Animator::SetController(std::shared_ptr<const AnimatorController> controller) {
    if (controller == Controller()) return;
    mController = std::move(controller);
    Rebind();
}

void Animator::Rebind() {
    Unbind();
    mLayers.clear();
    mValues.clear();
    mRunning = nullptr;
    mBound = false;
}

void Animator::Unbind() {
    mBound = false;
    std::exchange(mPose, {}).Restore();
}

bool Animator::Prepare() {
    if (mRunning) return true;
    mRunning = Controller();
    if (!mRunning) return false;
    for (const AnimatorParameter& parameter : mRunning->parameters) mValues.push_back(parameter.initial);
    for (const AnimatorController::Layer& layer : mRunning->layers) mLayers.emplace_back(layer);
    mTransitions.reserve(mLayers.size());
    return true;
}

bool Animator::Bind() {
    if (!Prepare()) return false;
    if (mBound) return true;
    mBound = true;
    for (size_t i = 0; i < mLayers.size(); ++i) {
        const AnimatorController::Layer& layer = mRunning->layers[i];
        mLayers[i].clips.clear();
        for (const AnimatorController::State& state : layer.states) {
            std::vector<BoundClip>& clips = mLayers[i].clips.emplace_back();
            for (const AnimatorController::Motion& motion : state.motions) {
                std::shared_ptr<const AnimationClip> clip = motion.clip.Share();
                // `mOverrides` can replace the clip by another one.
                const auto overriding = clip ? mOverrides.find(clip->name) : mOverrides.end();
                if (overriding != mOverrides.end()) clip = overriding->second;
                // Allocate all memory now, so that none is allocated during playback.
                if (clip) mEvents.Reserve(*clip);
                clips.push_back(mPose.Bind(std::move(clip), Object(), layer.mask));
            }
        }
    }
    return true;
}

bool Animator::OverrideClip(std::string_view name, std::shared_ptr<const AnimationClip> clip) {
    if (!Prepare() || !mRunning->HasClip(name)) return false;
    mOverrides.erase(std::string(name));
    if (clip) mOverrides.emplace(name, std::move(clip));
    Unbind();
    return true;
}

bool Animator::IsInitialized() {
    return Object().ActiveInHierarchy() && Prepare();
}

std::span<const AnimatorParameter> Animator::Parameters() {
    return Prepare() ? mRunning->parameters : std::span<const AnimatorParameter>();
}

double Animator::Get(AnimatorId id) {
    const std::optional<size_t> index = Prepare() ? mRunning->FindParameter(id) : std::nullopt;
    return index ? mValues[*index] : 0;
}

void Animator::Set(AnimatorId id, double value) {
    const std::optional<size_t> index = Prepare() ? mRunning->FindParameter(id) : std::nullopt;
    if (index && std::isfinite(value)) mValues[*index] = value;
}

int Animator::LayerCount() {
    return Prepare() ? static_cast<int>(mLayers.size()) : 0;
}

bool Animator::HasState(int layer, AnimatorId state) {
    return HasLayer(layer) && mRunning->layers[layer].FindState(state);
}

AnimatorStateInfo Animator::GetCurrentAnimatorStateInfo(int layer) {
    return HasLayer(layer) && Bind() ? mLayers[layer].Current(mValues) : AnimatorStateInfo();
}

bool Animator::IsInTransition(int layer) {
    return HasLayer(layer) && mLayers[layer].InTransition();
}

void Animator::Play(AnimatorId state, int layer, float normalizedTime) {
    for (int i = 0; i < LayerCount(); ++i) {
        const auto found = layer == kEveryLayer || layer == i ? mRunning->layers[i].FindState(state) : std::nullopt;
        if (found) mLayers[i].Enter(*found, normalizedTime, 0);
    }
}

void Animator::CrossFade(AnimatorId state, float fade, int layer, float start) {
    for (int i = 0; i < LayerCount(); ++i) {
        const auto found = layer == kEveryLayer || layer == i ? mRunning->layers[i].FindState(state) : std::nullopt;
        if (!found || !Bind()) continue;
        // The layer expects the start as a fraction of the state's length.
        const float normalizedStart = start / mLayers[i].Info(*found, mValues).length;
        mLayers[i].Enter(*found, normalizedStart, fade);
    }
}

void Animator::Advance(float seconds) {
    if (!std::isfinite(seconds) || !Bind()) return;

    mTransitions.clear();
    for (AnimatorLayer& layer : mLayers) {
        if (const auto* taken = layer.Advance(seconds, mValues, mEvents)) mTransitions.push_back(taken);
    }
    // Clear triggers only now, so that one trigger can cause transitions in several layers.
    for (const AnimatorController::Transition* taken : mTransitions) {
        for (const AnimatorController::Condition& condition : taken->conditions) {
            if (mRunning->parameters[condition.parameter].type == AnimatorParameterType::Trigger)
                mValues[condition.parameter] = 0;
        }
    }

    // In a frame in which a timeline has called `YieldThisFrame`, only the timeline moves the objects. The states above
    // have still advanced.
    const bool isMovedByTimeline = mYieldedFrame == Time::FrameCount();
    if (!isMovedByTimeline) {
        for (const AnimatorLayer& layer : mLayers) layer.AddTo(mPose, mValues);
        mPose.Apply(Pose::Unanimated::Restore);  // Properties that are no longer animated return to their old values.
    }
    // Applying the pose may run code of other components, which may destroy this one.
    if (Alive()) mEvents.Send(&Object());
}

void Animator::YieldThisFrame() {
    // Bind before the timeline moves anything. Otherwise, the timeline's pose would be mistaken for the original pose.
    Bind();
    mYieldedFrame = Time::FrameCount();
}

void Animator::Step() {
    Advance(Time::DeltaTime() * speed);
}

void Animator::OnEnable() {
    StageMembers<FrameStage::Animation, Animator, &Animator::Step>::Join(*this);
}

void Animator::OnDisable() {
    // If only the component was disabled, it later continues from here. If the object was deactivated, it starts again
    // from the first states.
    if (Object().ActiveInHierarchy()) return;
    for (AnimatorLayer& layer : mLayers) layer.Enter(0, 0, 0);
    for (size_t i = 0; i < mValues.size(); ++i) {
        if (mRunning->parameters[i].type == AnimatorParameterType::Trigger) mValues[i] = 0;
    }
}

REGISTER_COMPONENT(Animator)

}  // namespace Quillory
