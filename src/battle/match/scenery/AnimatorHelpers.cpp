#include "battle/match/scenery/AnimatorHelpers.h"

#include "engine/math/Random.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

void RandomPlayAnimation::Start() {
    if (!animator) animator = GetComponent<Animator>();
    if (animator) animator->Play(stateName, Animator::kEveryLayer, Random::Range(starTime, endTime));
}

ActorAnimatorHelp& ActorAnimatorHelp::AddComponent(SceneObject& object) {
    return object.GetOrAddComponent<ActorAnimatorHelp>();
}

void ActorAnimatorHelp::Start() {
    m_Animator = GetComponent<Animator>();
    if (m_EnableRandom > 0) PlayRestAnimation();
}

void ActorAnimatorHelp::PlayRestAnimation() {
    m_RandomToPlayIdle = Random::Range(m_IdleMinValue, ToInt(m_IdleMaxValue + 1.0));
    TriggerAnimator();
}

void ActorAnimatorHelp::TriggerAnimator() {
    if (m_Animator && (m_EnableRandom == 1 || m_EnableRandom == 2)) m_Animator->SetTrigger("Rest1");
}

// Checks from time to time whether the model is idle. After a random number of these checks, plays the rest animation.
void ActorAnimatorHelp::Update() {
    const bool isEnabled = m_EnableRandom >= 1;
    if (!isEnabled || !m_Animator || Time::RealtimeSinceStartup() - m_LastUpdate <= m_UpdateInternal) return;
    m_LastUpdate = Time::RealtimeSinceStartup();

    constexpr int kBaseLayer = 0;
    if (!m_Animator->GetCurrentAnimatorStateInfo(kBaseLayer).IsName("idle")) return;
    const bool isRestDue = m_RandomToPlayIdle <= 0;
    if (isRestDue) PlayRestAnimation();
    else --m_RandomToPlayIdle;
}

void TimelineAnimatorSignalManager::SetAnimatorIntParam_1(const std::string& parameterName) {
    if (animator) animator->SetInteger(parameterName, 1);
}

void TimelineAnimatorSignalManager::SetAnimatorIntParam_0(const std::string& parameterName) {
    if (animator) animator->SetInteger(parameterName, 0);
}

void TimelineAnimatorSignalManager::SetAnimatorBoolParam_True(const std::string& parameterName) {
    if (animator) animator->SetBool(parameterName, true);
}

void TimelineAnimatorSignalManager::SetAnimatorBoolParam_False(const std::string& parameterName) {
    if (animator) animator->SetBool(parameterName, false);
}

REGISTER_COMPONENT(RandomPlayAnimation)
REGISTER_COMPONENT(ActorAnimatorHelp)
REGISTER_COMPONENT(TimelineAnimatorSignalManager)

}  // namespace Quillory
