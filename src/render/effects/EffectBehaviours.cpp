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
    enable = true;
    timemark = time;
    if (time == 0) {
        index = 0;
        return;
    }
    const auto before = std::ranges::adjacent_find(
        anim, [&](const Anim& a, const Anim& b) { return a.DelayTime < time && time <= b.DelayTime; });
    if (before != anim.end()) index = size_t(before - anim.begin()) + 1;
}

void AnimationControl::Update() {
    if (!enable) return;
    const float old = std::exchange(timemark, timemark + Time::DeltaTime() * 1000);
    for (; index < anim.size() && old <= anim[index].DelayTime && anim[index].DelayTime <= timemark; ++index) {
        if (anim[index].Animations) anim[index].Animations->Play();
    }
    if (index < anim.size()) return;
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
