#include "engine/animation/MeshAnimator.h"

#include "engine/render/MeshRenderer.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/StageMembers.h"
#include "engine/time/Time.h"

namespace Quillory {

void MeshAnimator::SetAnimation(AssetRef<MeshAnimation> animation) {
    mAnimation = std::move(animation);
    mClip = nullptr;
    Restart();
}

bool MeshAnimator::Prepare() {
    if (mClip) return true;
    if (!mAnimation || mAnimation->Clips().empty()) return false;
    const MeshAnimation::Clip* defaultClip = mAnimation->FindClip(mDefaultClip);
    mClip = defaultClip ? defaultClip : &mAnimation->Clips().front();
    for (const MeshAnimation::Clip& clip : mAnimation->Clips()) mEvents.Reserve(*clip.timing);

    // Each part is shown by the renderer with its name. If there is only one part, any renderer will do.
    const auto renderers = Object().GetComponentsInChildren<MeshRenderer>(true);
    mParts.assign(mAnimation->PartCount(), {});
    for (size_t i = 0; i < mParts.size(); ++i) {
        const auto named = std::ranges::find(renderers, mAnimation->PartName(i),
                                             [](const MeshRenderer* renderer) { return renderer->Object().Name(); });
        if (named != renderers.end()) {
            mParts[i].renderer = *named;
        } else if (mParts.size() == 1 && !renderers.empty()) {
            mParts[i].renderer = renderers.front();
        }
    }
    return true;
}

const MeshAnimation::Clip* MeshAnimator::Find(std::string_view name) {
    return Prepare() ? mAnimation->FindClip(name) : nullptr;
}

const AnimationClip* MeshAnimator::CurrentClip() {
    return Prepare() ? mClip->timing.get() : nullptr;
}

const AnimationClip* MeshAnimator::GetClip(std::string_view name) {
    const MeshAnimation::Clip* clip = Find(name);
    return clip ? clip->timing.get() : nullptr;
}

bool MeshAnimator::Play(std::string_view name, float normalizedTime) {
    const MeshAnimation::Clip* clip = Find(name);
    if (!clip) return false;
    const bool isNewClip = clip != mClip;
    const bool hasStartTime = normalizedTime >= 0;
    mClip = clip;
    if (isNewClip || hasStartTime) {
        Restart();
        // Without a start time, `normalizedTime` is -1, which is clamped to the start of the clip.
        mTime = Clamp01(normalizedTime) * clip->timing->length;
    }
    return true;
}

bool MeshAnimator::CrossFade(std::string_view name, float seconds) {
    const MeshAnimation::Clip* clip = Find(name);
    if (!clip) return false;
    if (clip == mClip) return true;
    // There is always a current clip: `Find` has selected one if none was playing.
    mFadeFrom = mClip->FrameAt(mTime);
    mClip = clip;
    Restart();
    if (seconds > 0) {
        mFadeProgress = 0;
        mFadeSpeed = 1 / seconds;
    }
    return true;
}

void MeshAnimator::Restart() {
    mTime = 0;
    mFadeProgress = 1;
    mEnded = false;
}

void MeshAnimator::AddFinished(const Listener& listener) {
    if (!mFinished.Contains(listener)) mFinished.Add(listener);
}

void MeshAnimator::OnEnable() {
    StageMembers<FrameStage::Animation, MeshAnimator, &MeshAnimator::Step>::Join(*this);
}

/// Called in each frame.
void MeshAnimator::Step() {
    if (!Prepare()) return;
    const float step = mPaused ? 0 : Time::DeltaTime();
    // Keep the clip alive: an event or a listener may replace the animation.
    const std::shared_ptr<const AnimationClip> clip = mClip->timing;
    const bool hasFinished = AdvanceTime(clip, step);
    if (mFadeProgress < 1) mFadeProgress = Clamp01(mFadeProgress + mFadeSpeed * step);
    Show();
    mEvents.Send(eventReceiver ? eventReceiver.Get() : &Object());
    if (hasFinished) NotifyFinished(clip->name);
}

bool MeshAnimator::AdvanceTime(const std::shared_ptr<const AnimationClip>& clip, float seconds) {
    // Playing backwards isn't supported: with a negative speed, the animation stands still.
    const bool isMovingForwards = seconds * speed > 0 && std::isfinite(speed);
    if (mEnded || !isMovingForwards) return false;

    const double from = mTime, length = clip->length;
    mTime += double(seconds) * speed;
    bool hasFinished = false;
    if (clip->loop && length > 0) {
        const auto loopsAt = [&](double time) { return std::floor((time + kClipSlack) / length); };
        hasFinished = loopsAt(mTime) > loopsAt(from);
    } else if (mTime + kClipSlack >= length) {
        // The time may still be slightly short of the end. Events at the end are only sent if the time reaches it.
        mTime = std::max(mTime, length);
        mEnded = true;
        hasFinished = true;
    }
    mEvents.Collect(clip, from, mTime, clip->loop);
    return hasFinished;
}

void MeshAnimator::NotifyFinished(const std::string& clipName) {
    mFinished.ForEach([&](const Listener& listener) {
        // The object that registered the listener was destroyed.
        if (!listener.Alive()) return void(mFinished.Remove(listener));
        // A previous listener or an event may have destroyed this component.
        if (Alive()) CallGuarded(typeid(*this), "Finished", [&] { listener(clipName); });
    });
}

void MeshAnimator::Show() {
    const size_t frame = mClip->FrameAt(mTime);
    const bool isFading = mFadeProgress < 1;
    for (size_t i = 0; i < mParts.size(); ++i) {
        Part& part = mParts[i];
        if (!part.renderer) continue;
        const std::shared_ptr<Mesh>& mesh = mAnimation->Frame(i, frame);
        if (!isFading) {
            part.renderer->mesh = mesh;
            continue;
        }

        const MeshData &from = mAnimation->Frame(i, mFadeFrom)->Data(), &to = mesh->Data();
        if (!part.mixed) part.mixed = std::make_shared<Mesh>(to);
        part.mixed->Edit([&](MeshData& data) {
            // All frames of a part have the same number of vertices, unless other code has changed one of the meshes.
            const size_t count = std::min({data.vertices.size(), from.vertices.size(), to.vertices.size()});
            for (size_t n = 0; n < count; ++n) {
                data.vertices[n] = Lerp(from.vertices[n], to.vertices[n], mFadeProgress);
                data.normals[n] = Lerp(from.normals[n], to.normals[n], mFadeProgress);
            }
        });
        part.renderer->mesh = part.mixed;
    }
}

REGISTER_COMPONENT(MeshAnimator)

}  // namespace Quillory
