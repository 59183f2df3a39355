#include "ui/framework/states/AnimationData.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/render/Renderer.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"

namespace Quillory {

const FieldList& AnimationData::Fields() {
    using Owner = AnimationData;
    static const FieldList list(std::vector<StoredField>{
        QUILLORY_EACH(QUILLORY_FIELD, animationDataType, animationOperationType, animationObject, animationClip,
                      animationPlay, particleAsset, delayTime, speed, looping, position, scale, rotation, clipName,
                      alpha, resetPos, sortingOrderOffset, particlesList, particleObj)});
    return list;
}

void AnimationData::Awake() {
    if (const auto* rect = GetComponent<RectTransform>()) orign2 = rect->AnchoredPosition();
}

void AnimationData::Init() {
    if (!Object().ActiveInHierarchy()) return;
    if (animationDataType == AnimationDataType::EParticleSystem) return InitParticles();

    if (animationObject) {
        animationObject->GetTransform().SetLocalScale(scale);
        animationObject->GetTransform().SetLocalEulerAngles(rotation);
    }

    const bool startsAtOriginalPosition = animationOperationType == AnimationOperationType::OPEN && resetPos;
    if (startsAtOriginalPosition) {
        auto* rect = GetComponent<RectTransform>();
        // Objects outside the UI also keep their opacity.
        if (!rect) return;
        rect->SetAnchoredPosition(orign2);
    }

    auto* group = GetComponent<CanvasGroup>();
    const bool changesAlpha = alpha >= 0;
    if (group && changesAlpha) group->SetAlpha(alpha);
}

/// Creates the particle effect if it doesn't exist yet, and prepares it to be played from its start.
void AnimationData::InitParticles() {
    if (!particleObj && !particleAsset.empty()) {
        mParticleTemplate = AssetPaths::Load<ObjectTemplate>(particleAsset);
        if (mParticleTemplate) particleObj = &mParticleTemplate->Instantiate(&GetTransform());
        const auto systems = Object().GetComponentsInChildren<ParticleSystem>();
        particlesList.assign(systems.begin(), systems.end());
    }
    if (particleObj) particleObj->GetTransform().SetLocalPose(position, Quaternion::Euler(rotation), scale);

    // Draw the particles in front of the canvas, or behind it if the offset is negative.
    const Canvas* canvas = Canvas::Nearest(GetTransform());
    for (const Ref<ParticleSystem>& system : particlesList) {
        if (!system) continue;
        auto* renderer = system->GetComponent<Renderer>();
        if (renderer && canvas) renderer->sortingOrder = int32_t(int64_t(canvas->SortingOrder()) + sortingOrderOffset);
        system->Stop();
    }
}

void AnimationData::Play(float passTime, float controlSpeed, float controlDelay) {
    const float startTime = delayTime / controlSpeed + controlDelay;
    if (isPlayed || passTime < startTime) return;
    isPlayed = true;
    if (animationDataType == AnimationDataType::EAnimation) return PlayClip(speed * controlSpeed);
    for (const Ref<ParticleSystem>& system : particlesList) {
        if (!system) continue;
        system->main.simulationSpeed = speed * controlSpeed;
        system->Play();
    }
}

void AnimationData::PlayClip(float clipSpeed) {
    if (!animationPlay || !animationClip.Share() || !animationObject || !animationObject->ActiveSelf()) return;
    animationPlay->Stop();
    AnimationState* state = animationPlay->State(StateName());
    if (state && animationPlay->Play(clipName)) state->speed = clipSpeed;
}

const std::string& AnimationData::StateName() {
    if (!clipName.empty()) return clipName;
    if (const auto clip = animationClip.Share()) clipName = clip->name;
    return clipName;
}

bool AnimationData::isStop() {
    bool hasEnded = false;
    if (animationDataType == AnimationDataType::EParticleSystem) {
        const auto isStopped = [](const Ref<ParticleSystem>& system) { return !system || system->IsStopped(); };
        hasEnded = isPlayed && std::ranges::all_of(particlesList, isStopped);
    } else {
        // If there is no animation to play, the sequence must not wait for it.
        const bool hasNoAnimation = !animationPlay || StateName().empty();
        hasEnded = hasNoAnimation || (isPlayed && !animationPlay->IsPlaying());
    }

    if (hasEnded && looping) {
        // Let the next call of `Play` start the entry again.
        isPlayed = false;
        return false;
    }
    return hasEnded;
}

void AnimationData::Reset() {
    isPlayed = false;
    if (animationPlay) animationPlay->Stop();
    for (const Ref<ParticleSystem>& system : particlesList) {
        if (system) system->Stop();
    }
}

REGISTER_COMPONENT(AnimationData)

}  // namespace Quillory
