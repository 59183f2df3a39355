#include "render/effects/EffectBehaviours.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "render/effects/EffectRandom.h"

namespace Quillory {

void RandomPosChange::Update() {
    const auto shift = [] { return static_cast<float>(EffectRandom().Range(-1, 1)); };
    GetTransform().SetLocalPosition(kOriginalPos + Vector3{shift(), 0, shift()});
}

void AnimationControl::Play(int32_t v) {
    if (v > std::ssize(anim)) return;
    enable = true;
    if (v < 1) return;
    index = size_t(v - 1);
    timemark = anim[index].DelayTime;
}

void AnimationControl::PlayByTime(float time) {
    // All times are in milliseconds.
    enable = true;
    timemark = time;
    if (time == 0) {
        index = 0;
        return;
    }
    for (size_t i = 1; i < anim.size(); ++i) {
        if (anim[i - 1].DelayTime < time && time <= anim[i].DelayTime) {
            index = i;
            return;
        }
    }
}

// Plays each animation as soon as its delay is over.
void AnimationControl::Update() {
    if (!enable) return;
    const float lastTime = timemark;
    timemark += Time::DeltaTime() * 1000;

    // Play all animations whose delay has ended since the last frame. The list is sorted by delay, in milliseconds.
    while (index < anim.size() && lastTime <= anim[index].DelayTime && anim[index].DelayTime <= timemark) {
        if (anim[index].Animations) anim[index].Animations->Play();
        ++index;
    }

    const bool havePlayedAll = index >= anim.size();
    if (!havePlayedAll) return;
    enable = false;
    index = 0;
}

void AnimationExtensions::PlayInEditor(Animation& animation, const Delegate<void()>&) {
    animation.Play();
}

void ParticlesExtensions::PlayInEditor(ParticleSystem& system, bool withChildren, const Delegate<void()>&) {
    system.Play(withChildren);
}

REGISTER_COMPONENT(RandomPosChange)
REGISTER_COMPONENT(AnimationControl)
REGISTER_COMPONENT(RepeatRotation)

}  // namespace Quillory
