#include "battle/actors/animation/AnimatorComponent.h"

#include "assets/pools/PoolHandle.h"
#include "battle/FightGame.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "engine/base/Format.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

namespace {

void SetAnimatorPaused(const Ref<Animator>& animator, std::optional<float>& savedSpeed, bool pause) {
    if (pause) {
        if (animator && !savedSpeed) savedSpeed = std::exchange(animator->speed, 0.0f);
        return;
    }
    if (animator && savedSpeed) animator->speed = *savedSpeed;
    savedSpeed.reset();
}

/// Replaces an animator. If the old animator is paused, resumes it and pauses the new one instead.
void ReplaceAnimator(Ref<Animator>& animator, std::optional<float>& savedSpeed, Animator* next) {
    const bool paused = savedSpeed.has_value();
    SetAnimatorPaused(animator, savedSpeed, false);
    animator = next;
    SetAnimatorPaused(animator, savedSpeed, paused);
}

/// Like `ReplaceAnimator`, but also resets the new animator. It may come from a pool, and still have the parameters of
/// its last user.
void ReplaceAndReset(Ref<Animator>& animator, std::optional<float>& savedSpeed, Animator* next) {
    ReplaceAnimator(animator, savedSpeed, next);
    if (next) next->Rebind();
}

void CopyParameters(Animator& from, Animator& to) {
    for (const AnimatorParameter& parameter : from.Parameters()) {
        switch (parameter.type) {
            case AnimatorParameterType::Float: to.SetFloat(parameter.id, from.GetFloat(parameter.id)); break;
            case AnimatorParameterType::Int: to.SetInteger(parameter.id, from.GetInteger(parameter.id)); break;
            case AnimatorParameterType::Bool: to.SetBool(parameter.id, from.GetBool(parameter.id)); break;
            case AnimatorParameterType::Trigger: break;
        }
    }
}

/// Calls `change` for the animator that plays the body's animations. If it is a stand-in, also calls `change` for the
/// body's own animator, because the stand-in may not have all of its parameters.
template <class Change>
void ChangeBoth(const Ref<Animator>& playing, const Ref<Animator>& own, Change&& change) {
    if (playing) change(*playing);
    if (own && own != playing) change(*own);
}

}  // namespace

void AnimatorComponent::SetActorAnimator(const Transform* root) {
    if (!root) return;
    ReplaceAndReset(actorAnimator, m_actorSpeed, root->Object().GetComponentInChildren<Animator>());
    mOwnAnimator = actorAnimator;
    ApplyWeaponSpeeds();
}

void AnimatorComponent::SetStandIn(Animator* standIn) {
    Animator* next = standIn ? standIn : mOwnAnimator.Get();
    if (actorAnimator == next) return;
    if (standIn) {
        ReplaceAndReset(actorAnimator, m_actorSpeed, standIn);
        // The actor may be dead, for example.
        if (mOwnAnimator) CopyParameters(*mOwnAnimator, *standIn);
    } else {
        if (actorAnimator && next) CopyParameters(*actorAnimator, *next);
        ReplaceAnimator(actorAnimator, m_actorSpeed, next);
    }
    ApplyWeaponSpeeds();
}

void AnimatorComponent::RebindActorAnimator() {
    if (!actorAnimator) return;
    ChangeBoth(actorAnimator, mOwnAnimator, [](Animator& animator) { animator.Rebind(); });
    ApplyWeaponSpeeds();
}

void AnimatorComponent::ApplyWeaponSpeeds() {
    const auto* weapon = GetEntity()->initialWeaponComponent();
    const auto* row = weapon ? weapon->GetWeaponInfosData() : nullptr;
    if (!row) return;
    SetFloat("ReloadScale", row->reload_ani_scale);
    SetFloat("FirScale", row->fire_ani_scale);
}

void AnimatorComponent::SetWeaponAnimator(const Transform* weaponRoot) {
    if (weaponRoot) ReplaceAndReset(weaponAnimator, m_weaponSpeed, weaponRoot->Object().GetComponent<Animator>());
}

void AnimatorComponent::SetBool(AnimatorId name, bool value) {
    ChangeBoth(actorAnimator, mOwnAnimator, [&](Animator& animator) { animator.SetBool(name, value); });
}

bool AnimatorComponent::GetBool(AnimatorId name) const {
    // A stand-in may not have this parameter.
    return (actorAnimator && actorAnimator->GetBool(name)) || (mOwnAnimator && mOwnAnimator->GetBool(name));
}

void AnimatorComponent::SetTrigger(AnimatorId name) {
    if (actorAnimator) actorAnimator->SetTrigger(name);
}

void AnimatorComponent::ResetTrigger(AnimatorId name) {
    if (actorAnimator) actorAnimator->ResetTrigger(name);
}

void AnimatorComponent::SetFloat(AnimatorId name, float value) {
    ChangeBoth(actorAnimator, mOwnAnimator, [&](Animator& animator) { animator.SetFloat(name, value); });
}

float AnimatorComponent::GetFloat(AnimatorId name) const {
    return actorAnimator ? actorAnimator->GetFloat(name) : 0;
}

void AnimatorComponent::SetInteger(AnimatorId name, int32_t value) {
    ChangeBoth(actorAnimator, mOwnAnimator, [&](Animator& animator) {
        if (animator.GetInteger(name) >= 0) animator.SetInteger(name, value);
    });
}

void AnimatorComponent::SetWeaponBool(AnimatorId name, bool value) {
    if (weaponAnimator) weaponAnimator->SetBool(name, value);
}

void AnimatorComponent::SetWeaponInteger(AnimatorId name, int32_t value) {
    if (weaponAnimator) weaponAnimator->SetInteger(name, value);
}

int32_t AnimatorComponent::GetLayerCount() const {
    return actorAnimator ? actorAnimator->LayerCount() : 0;
}

bool AnimatorComponent::GetIsCurrentAnimation(AnimatorId state, int32_t layer) const {
    return layer >= 0 && layer < GetLayerCount() && actorAnimator->GetCurrentAnimatorStateInfo(layer).IsName(state);
}

void AnimatorComponent::Play(AnimatorId state, int32_t layer) {
    if (!actorAnimator || !actorAnimator->HasState(layer, state)) return;
    const auto* actor = GetEntity()->actorDataComponent();
    const bool isMonster = actor && actor->actorType == PbProtocol::EActorType_Monster;
    actorAnimator->Play(state, layer, isMonster ? Random::Value() : 0);
}

void AnimatorComponent::Play(AnimatorId state, int32_t layer, float normalizedTime) {
    if (actorAnimator && layer < GetLayerCount()) actorAnimator->Play(state, layer, normalizedTime);
}

std::shared_ptr<const AnimatorController> AnimatorComponent::GetAnimatorController() const {
    return mOwnAnimator ? mOwnAnimator->Controller() : nullptr;
}

void AnimatorComponent::ChangeAnimatorController(const std::string& path) {
    if (!mOwnAnimator || path.empty()) return;
    const PooledObject holder(path);
    const auto* animator = holder ? holder->GetComponent<Animator>() : nullptr;
    if (animator) ChangeAnimatorController(animator->Controller());
}

void AnimatorComponent::ChangeAnimatorController(std::shared_ptr<const AnimatorController> controller) {
    if (!mOwnAnimator || !controller) return;
    mOwnAnimator->SetController(std::move(controller));
    ApplyWeaponSpeeds();
    const auto* state = GetEntity()->stateComponent();
    SetInteger("Dead", state && state->HaveState(State::Dead));
}

void AnimatorComponent::PauseAnimator(bool pause) {
    SetAnimatorPaused(actorAnimator, m_actorSpeed, pause);
    SetAnimatorPaused(weaponAnimator, m_weaponSpeed, pause);
}

void AnimatorComponent::OnGameOver(GameEntity& entity) {
    const auto* actor = entity.actorDataComponent();
    if (!actor || actor->actorType != PbProtocol::EActorType_Role || !actor->profileData) return;
    ChangeAnimatorController(Format(FightGame::GAMEOVERAC_PATH, actor->profileData->avatarId));
}

REGISTER_ENTITY_COMPONENT(AnimatorComponent)

}  // namespace Quillory
