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
    if (animationOperationType == AnimationOperationType::OPEN && resetPos) {
        auto* rect = GetComponent<RectTransform>();
        if (!rect) return;
        rect->SetAnchoredPosition(orign2);
    }
    if (auto* group = GetComponent<CanvasGroup>(); group && alpha >= 0) group->SetAlpha(alpha);
}

void AnimationData::InitParticles() {
    if (!particleObj && !particleAsset.empty()) {
        mParticleTemplate = AssetPaths::Load<ObjectTemplate>(particleAsset);
        if (mParticleTemplate) particleObj = &mParticleTemplate->Instantiate(&GetTransform());
        const auto systems = Object().GetComponentsInChildren<ParticleSystem>();
        particlesList.assign(systems.begin(), systems.end());
    }
    if (particleObj) particleObj->GetTransform().SetLocalPose(position, Quaternion::Euler(rotation), scale);
    const Canvas* canvas = Canvas::Nearest(GetTransform());
    for (const Ref<ParticleSystem>& system : particlesList) {
        if (!system) continue;
        auto* renderer = system->GetComponent<Renderer>();
        if (renderer && canvas) renderer->sortingOrder = int32_t(int64_t(canvas->SortingOrder()) + sortingOrderOffset);
        system->Stop();
    }
}

void AnimationData::Play(float passTime, float controlSpeed, float controlDelay) {
    if (isPlayed || passTime < delayTime / controlSpeed + controlDelay) return;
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
    if (const auto clip = clipName.empty() ? animationClip.Share() : nullptr) clipName = clip->name;
    return clipName;
}

bool AnimationData::isStop() {
    const auto stopped = [](const Ref<ParticleSystem>& system) { return !system || system->IsStopped(); };
    const bool over = animationDataType == AnimationDataType::EParticleSystem
                          ? isPlayed && std::ranges::all_of(particlesList, stopped)
                          : !animationPlay || StateName().empty() || (isPlayed && !animationPlay->IsPlaying());
    if (over && looping) isPlayed = false;
    return over && !looping;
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
