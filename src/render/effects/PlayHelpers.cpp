/*
 * Starts and stops animation clips, particle systems, sounds and timelines on scene objects.
 * Functions that take a clip name first look up its state and leave before changing anything if
 * there is none. Some of them then let the clip run, while others set a time on the state and call
 * `Sample` to apply that pose at once. Callbacks and destruction that have to wait run as
 * coroutines on the `CoroutineManager`.
 */
#include "render/effects/PlayHelpers.h"

#include "core/lua/binding/ScriptFunction.h"
#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/animation/Animation.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/Canvas.h"
#include "render/audio/TemplateSounds.h"

namespace Quillory {

namespace {

// Null stands for a missing component as well as an unknown clip, so callers need only one check.
AnimationState* StateOfClip(Animation* animation, const std::string& name) {
    return animation ? animation->State(name) : nullptr;
}

// Takes the delegate by value, so that the coroutine has its own copy. A reference could dangle,
// because the caller returns long before the wait ends.
Routine CallAfter(float seconds, OwnedDelegate<void()> callback) {
    co_await Seconds{seconds};
    callback();
}

void StartParticles(const SceneObject& object) {
    for (ParticleSystem* system : object.GetComponentsInChildren<ParticleSystem>()) system->Play();
}

}  // namespace

void PlayAnimation(Animation* animation, const std::string& animationName, const OwnedDelegate<void()>& callback,
                   float delayOffset, bool isDestroy) {
    const AnimationState* state = StateOfClip(animation, animationName);
    auto* routines = Manager::Get<CoroutineManager>();
    // Without a `CoroutineManager` the clip isn't played at all, even if there is no callback and
    // nothing to destroy.
    if (!state || !routines) return;
    const float length = state->Length();
    if (isDestroy) {
        SceneObject* object = &animation->Object();
        routines->StartCoroutine(CallAfter(length, {object, [object] { object->Destroy(); }}));
    }
    animation->Rewind();
    animation->Play(animationName);
    // Both waits count from now, and only this one is shortened. For a clip of 2 seconds and a
    // `delayOffset` of 0.5, the callback runs after 1.5 seconds and the destruction after 2.
    if (callback) routines->StartCoroutine(CallAfter(length - delayOffset, callback));
}

void PlayAnimationLua(Animation* animation, const std::string& name, const ScriptFunction& function, float offsetTime,
                      bool isDestroy) {
    PlayAnimation(animation, name, ToDelegate<void()>(function), offsetTime, isDestroy);
}

void PlayAnimation(SceneObject* animationObj) {
    auto* animation = animationObj ? animationObj->GetComponent<Animation>() : nullptr;
    if (!animation) return;
    animation->Rewind();
    animation->Play();
}

void PlayAnimtion(Animation* anim, const std::string& animname) {
    AnimationState* state = StateOfClip(anim, animname);
    if (!state) return;
    anim->SetEnabled(true);
    // `Stop` comes before the state is set up, so that it can't undo the values written below.
    anim->Stop();
    state->enabled = true;
    state->time = 0.01f;
    state->speed = 1;
    state->wrapMode = WrapMode::Once;
    anim->CrossFade(animname, 0);
}

void PlayAnimByFirstFrame(Animation* anim, const std::string& clipname) {
    AnimationState* state = StateOfClip(anim, clipname);
    if (!state) return;
    // The state is enabled only for the `Sample` call. Disabling it afterwards keeps the clip from
    // running on from this pose.
    state->time = 0.001f;
    state->enabled = true;
    anim->Sample();
    state->enabled = false;
}

void PlayAnimLastFrame(Animation* anim, const std::string& animname) {
    AnimationState* state = StateOfClip(anim, animname);
    if (!state) return;
    anim->Play(animname);
    // The time is set after `Play` has started the clip, and the pose is sampled before `Stop`
    // ends it.
    state->time = state->Length();
    anim->Sample();
    anim->Stop();
}

void PlayAnimLastFrameWithStopOther(Animation* anim, const std::string& animname) {
    // Checked before `Stop`, so that an unknown name doesn't interrupt the clips that are playing.
    if (!StateOfClip(anim, animname)) return;
    anim->Stop();
    PlayAnimLastFrame(anim, animname);
}

// Unlike `PlayAnimByFirstFrame`, this leaves the state enabled with a speed of 1. `time` is passed
// on without being clamped to the clip's length.
void SampleAnimState(Animation* anim, const std::string& animname, float time) {
    AnimationState* state = StateOfClip(anim, animname);
    if (!state) return;
    anim->SetEnabled(true);
    state->enabled = true;
    state->time = time;
    state->speed = 1;
    anim->Sample();
}

void PlayParticle(SceneObject* particle, bool bLayer) {
    // The literal 0 is an `int32_t`, so this calls the overload with an offset and not this
    // function again.
    if (bLayer) PlayParticle(particle, 0);
    else if (particle) StartParticles(*particle);
}

void PlayParticle(SceneObject* particle, int32_t offset) {
    if (!particle) return;
    // Without a canvas above the object, the renderers keep their sorting orders, but the
    // particles still start.
    if (const auto* canvas = particle->GetComponentInParent<Canvas>()) {
        // Added as `double`, because the sum of two large `int32_t` values could overflow. All
        // renderers get this same order, whatever they had before.
        const int32_t order = ToInt(static_cast<double>(canvas->SortingOrder()) + offset);
        for (auto* renderer : particle->GetComponentsInChildren<ParticleSystemRenderer>())
            renderer->sortingOrder = order;
    }
    StartParticles(*particle);
}

void StopParticle(SceneObject* particle) {
    if (!particle) return;
    for (ParticleSystem* system : particle->GetComponentsInChildren<ParticleSystem>()) system->Stop();
}

void PlaySoundByUserCall(SceneObject* object) {
    if (auto* sound = object ? object->GetComponent<animationAudio>() : nullptr) sound->OnUserCall();
}

void PlayDirector(SceneObject* object) {
    if (auto* director = object ? object->GetComponent<PlayableDirector>() : nullptr) director->Play();
}

void StopDirector(SceneObject* object) {
    if (auto* director = object ? object->GetComponent<PlayableDirector>() : nullptr) director->Stop();
}

}  // namespace Quillory
