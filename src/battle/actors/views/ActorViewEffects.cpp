#include "battle/GameValues.h"
#include "battle/SceneHelpers.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/actors/views/ActorView.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/effects/FootprintManager.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "engine/math/Random.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"
#include "render/paint/SplatManager.h"

namespace Quillory {

namespace {

/// If an actor's speed, or the movement parameters of its animator, are below this value, the actor is standing still.
constexpr float elson = 0.0001f;

/// Returns the index in `ActorView::fishConfig` of the object that shows this score.
size_t FishIndexOf(int32_t score) {
    if (score == 0) return 0;
    if (score < 5) return 1;
    if (score < 8) return 2;
    return 3;
}

}  // namespace

void ActorView::ShowDamage(bool head) {
    if (!_owner || !TryStartHurtCooldown()) return;
    const auto* state = _owner->stateComponent();
    // While an action replaces the actor's model, the actor has other sounds and no hurt animation.
    const bool shifted = state && state->HaveState(State::Shift);

    const auto& usualSounds = OwnerIsLocalPlayer() ? m_selfHurtMusicIdList : m_hurtMusicIdList;
    const auto& sounds = shifted ? m_hurtShiftMusciIdList : usualSounds;
    if (sounds.empty()) return;
    const int32_t headSound = sounds.front(), bodySound = sounds.back();
    PlaySound(head ? headSound : bodySound);

    auto* animator = _owner->animatorComponent();
    if (!shifted && animator && animator->bHurt) animator->SetTrigger(head ? "Hurt1" : "Hurt2");
}

Transform* ActorView::FindBone() {
    const auto* visual = _owner ? _owner->renderTransformComponent() : nullptr;
    if (!_boneTrans && visual && visual->actorModel) {
        _boneTrans = FindNode(visual->actorModel->GetTransform(),
                              [this](const Transform& node) { return node.Object().Name() == boneName; });
    }
    return _boneTrans.Get();
}

void ActorView::DealWidget() {
    const auto* actor = _owner ? _owner->actorDataComponent() : nullptr;
    if (actor && fishConfig.size() == 4) addWidget(FishIndexOf(actor->score));
}

void ActorView::addWidget(size_t fishIndex) {
    Transform* bone = FindBone();
    auto* effects = EffectLevelManager::sharedInstance();
    if (!bone || !effects) return;
    removeWidget();
    const FishKnapsackConfig& config = fishConfig[fishIndex];
    if (config.modelPath.empty()) return;
    SceneObject* fish = effects->AddEffect(config.modelPath, _owner.Get(), *bone, config.offset, config.scale,
                                           config.rot, {.autoDeallocate = false});
    fishKnap = {config.modelPath, fish};
    if (fishKnap) fishKnap.Get()->SetName(config.nodeName);
}

void ActorView::removeWidget() {
    // `SetActive` may have hidden the object. Show it again before it returns to its pool.
    ShowPart(fishKnap.Get(), true);
    fishKnap.Remove();
}

void ActorView::PlayOrStopFootDust(bool isPlay) {
    if (!footDust || m_CurrentFootDustState == isPlay) return;
    m_CurrentFootDustState = isPlay;
    if (isPlay) footDust->Play();
    else footDust->Pause();
}

void ActorView::UpdateMoveFootDust() {
    if (!footDust) return;
    // The actor only makes dust while it walks on the ground. `elson` is the smallest value that counts as movement.
    const auto* animator = OwnerIsOnGround() ? _owner->animatorComponent() : nullptr;
    const bool isWalking = animator && (std::abs(animator->GetFloat(AnimatorComponent::ANIMATOR_AXIS_X)) > elson ||
                                        std::abs(animator->GetFloat(AnimatorComponent::ANIMATOR_AXIS_Z)) > elson);
    PlayOrStopFootDust(isWalking);
}

// Shows a wind effect on the local player while they move.
void ActorView::UpdateMoveWindEffect() {
    const auto* velocity = OwnerIsLocalPlayer() ? _owner->velocityComponent() : nullptr;
    if (!velocity) return;
    const Vector3 direction = velocity->Base_velocity();
    // `elson` is the smallest value that counts as movement.
    const bool isStanding = direction.Length() < elson;
    if (isStanding) return _windEffect.Remove();

    auto* effects = EffectLevelManager::sharedInstance();
    Transform* bone = !_windEffect && effects ? FindBone() : nullptr;
    if (bone) {
        const std::string path = moveWindEffectPath;
        SceneObject* wind = effects->AddEffect(path, _owner.Get(), *bone, /*localPos=*/{},
                                               /*localScale=*/Vector3::One(), /*localRotation=*/{});
        _windEffect = {path, wind};
    }
    if (SceneObject* wind = _windEffect.Get()) wind->GetTransform().SetForward(direction);
}

void ActorView::OnFoot() {
    if (!TryStartFootstepCooldown() || !OwnerIsOnGround() || !isShowFoot) return;

    // Find out whether the actor is standing in ink.
    constexpr float kAboveGround = 0.01f, kAboveInk = 0.05f;
    const Vector3 position = GetTransform().Position() + Vector3::Up() * kAboveGround;
    auto* paint = SplatManager::Instance();
    const PbProtocol::EInkCellState ink = paint ? paint->QueryInkCellStatus(position) : PbProtocol::No_Ink;
    if (auto* actor = _owner->actorDataComponent()) {
        // Actions can depend on the kind of ink.
        actor->currentInkChannel = ink;
        actor->currentInkUV2Pos = {};
    }

    const auto* velocity = _owner->velocityComponent();
    const Vector3 direction = velocity ? velocity->Base_velocity() : GetTransform().Forward();
    if (auto* prints = FootprintManager::Instance(); prints && ink == PbProtocol::No_Ink) {
        prints->CreateFootprint(position, direction, _owner.Get());
    } else if (prints) {
        // The dust of earlier footsteps disappears a little earlier than usual.
        prints->ClearFootprints();
        prints->CreateInkFootprint(ink, position + Vector3::Up() * kAboveInk, direction, _owner.Get());
    }
    PlaySound(m_footStepMusicId, /*other=*/!OwnerIsLocalPlayer());
}

void ActorView::PlayOnGroundEffect() {
    const auto* transform = _owner ? _owner->transformComponent() : nullptr;
    auto* effects = EffectLevelManager::sharedInstance();
    if (!transform || !effects) return;

    // Players can choose an item that changes the effects of their footsteps and landings.
    const auto* actor = _owner->actorDataComponent();
    const int32_t item = actor ? actor->GetActorPersonalityIdByType(PbProtocol::EPT_FootSteep) : 0;
    const auto* row = item != 0 ? Tables().GetFootSteepInfosDataByID(item) : nullptr;
    const std::string& path = row ? row->gfx_path_2 : onGroundEffectPath;
    effects->AddEffect(path, _owner.Get(), transform->GetPosition());
}

Transform* ActorView::GetRandomSkillBone() {
    const auto count = static_cast<int32_t>(skillBones.size());
    if (count == 0) return nullptr;
    if (curIndex < 0 || curIndex >= count) curIndex = count - 1;

    // Shuffle the list, one bone per call: bones after `curIndex` have already been picked in this round. `Range`
    // excludes `curIndex` itself, unless it is 0. So a round doesn't start with the same bone as the previous one.
    std::swap(skillBones[curIndex], skillBones[Random::Range(0, curIndex)]);
    Transform* bone = skillBones[curIndex].Get();
    --curIndex;
    return bone;
}

void ActorView::SetGrenad2Bone(const GameEntity& grenade) {
    Transform* bone = GetRandomSkillBone();
    const auto* transform = grenade.transformComponent();
    if (!bone || !transform || !transform->GetRoot()) return;
    transform->GetRoot()->SetParent(bone);
    transform->GetRoot()->SetLocalPosition({});
}

}  // namespace Quillory
