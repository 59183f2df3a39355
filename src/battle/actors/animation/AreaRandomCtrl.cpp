/*
 * Runs a multi-part effect on timers. Playing it places the parts and starts their first clip one
 * by one, a later timer starts the second clip the same way, and the last one returns the object
 * to its pool. Both passes share one coroutine handle, so a new pass replaces one that is still
 * running.
 */
#include "battle/actors/animation/AreaRandomCtrl.h"

#include "battle/actors/model/ActorModels.h"
#include "engine/math/Random.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

void AreaRandomCtrl::Play() {
    // Timers left from an earlier run would otherwise cut the new one short.
    CancelInvoke();
    PlaceParts();
    StartSequence("Ani_YanWuDan_01");
    if (disappearTime > 0) Invoke("Stop", disappearTime);
    if (lifetime > 0) Invoke("Destroy", lifetime);
}

void AreaRandomCtrl::PlaceParts() {
    constexpr float kJitter = 0.1f;
    const bool hasAllPositions = transforms.size() == vector3s.size();
    if (!hasAllPositions) return;
    for (size_t i = 0; i < transforms.size(); ++i) {
        if (!transforms[i]) continue;
        const Vector3 jitter{Random::Range(-kJitter, kJitter), 0, Random::Range(-kJitter, kJitter)};
        transforms[i]->SetPosition(GetTransform().Position() + vector3s[i] + jitter);
    }
}

void AreaRandomCtrl::Stop() {
    StartSequence("Ani_YanWuDan_02");
}

void AreaRandomCtrl::Pause() {
    for (const auto& animation : animations) {
        if (animation) animation->Stop();
    }
}

void AreaRandomCtrl::Destroy() {
    CancelInvoke();
    StopCoroutine(mSequence);
    Pause();
    if (!realtivePath.empty()) DeallocatedGameObject(realtivePath, &Object());
}

void AreaRandomCtrl::StartSequence(const char* clip) {
    StopCoroutine(mSequence);
    if (Object().ActiveInHierarchy()) mSequence = StartCoroutine(PlayOneByOne(clip));
}

Routine AreaRandomCtrl::PlayOneByOne(const char* clip) {
    for (size_t index = 0; index < animations.size(); ++index) {
        if (animations[index]) animations[index]->Play(clip);
        // The wait also follows an empty entry, so with 0.1 s the part at index 3 starts after
        // about 0.3 s regardless.
        co_await Seconds{waitTime};
    }
}

REGISTER_COMPONENT(AreaRandomCtrl)

}  // namespace Quillory
