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

}  // namespace

void ActorView::ShowDamage(bool head) {
    if (!_owner || !TryStartHurtCooldown()) return;
    const auto* state = _owner->stateComponent();
    const bool shifted = state && state->HaveState(State::Shift);
    const auto& sounds = shifted                ? m_hurtShiftMusciIdList
                         : OwnerIsLocalPlayer() ? m_selfHurtMusicIdList
                                                : m_hurtMusicIdList;
    if (sounds.empty()) return;
    PlaySound(head ? sounds.front() : sounds.back());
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
    if (actor && fishConfig.size() == 4)
        addWidget(actor->score == 0 ? 0 : actor->score < 5 ? 1 : actor->score < 8 ? 2 : 3);
}

void ActorView::addWidget(size_t fishIndex) {
    Transform* bone = FindBone();
    auto* effects = EffectLevelManager::sharedInstance();
    if (!bone || !effects) return;
    removeWidget();
    const FishKnapsackConfig& config = fishConfig[fishIndex];
    if (config.modelPath.empty()) return;
    fishKnap = {config.modelPath, effects->AddEffect(config.modelPath, _owner.Get(), *bone, config.offset, config.scale,
                                                     config.rot, false)};
    if (fishKnap) fishKnap.Get()->SetName(config.nodeName);
}

void ActorView::removeWidget() {
    ShowPart(fishKnap.Get(), true);
    fishKnap.Remove();
}

void ActorView::PlayOrStopFootDust(bool isPlay) {
    if (!footDust || std::exchange(m_CurrentFootDustState, isPlay) == isPlay) return;
    if (isPlay) footDust->Init("", true);
    else footDust->Pause();
}

void ActorView::UpdateMoveFootDust() {
    if (!footDust) return;
    const auto* animator = OwnerIsOnGround() ? _owner->animatorComponent() : nullptr;
    PlayOrStopFootDust(animator && (std::abs(animator->GetFloat(AnimatorComponent::ANIMATOR_AXIS_X)) > elson ||
                                    std::abs(animator->GetFloat(AnimatorComponent::ANIMATOR_AXIS_Z)) > elson));
}

void ActorView::UpdateMoveWindEffect() {
    const auto* velocity = OwnerIsLocalPlayer() ? _owner->velocityComponent() : nullptr;
    if (!velocity) return;
    const Vector3 direction = velocity->Base_velocity();
    if (direction.Length() < elson) return _windEffect.Remove();
    auto* effects = EffectLevelManager::sharedInstance();
    if (!_windEffect && effects && FindBone()) {
        const std::string path = moveWindEffectPath;
        _windEffect = {path, effects->AddEffect(path, _owner.Get(), *_boneTrans, {}, Vector3::One(), {}, true)};
    }
    if (SceneObject* wind = _windEffect.Get()) wind->GetTransform().SetForward(direction);
}

void ActorView::OnFoot() {
    if (!TryStartFootstepCooldown() || !OwnerIsOnGround() || !isShowFoot) return;
    const Vector3 position = GetTransform().Position() + Vector3::Up() * 0.01f;
    auto* paint = SplatManager::Instance();
    const PbProtocol::EInkCellState ink = paint ? paint->QueryInkCellStatus(position) : PbProtocol::EInkCellState();
    if (auto* actor = _owner->actorDataComponent()) {
        actor->currentInkChannel = ink;
        actor->currentInkUV2Pos = {};
    }
    const auto* velocity = _owner->velocityComponent();
    const Vector3 direction = velocity ? velocity->Base_velocity() : GetTransform().Forward();
    if (auto* prints = FootprintManager::Instance(); prints && ink == 0) {
        prints->CreateFootprint(position, direction, _owner.Get());
    } else if (prints) {
        prints->ClearFootprints();
        prints->CreateInkFootprint(ink, position + Vector3::Up() * 0.05f, direction, _owner.Get());
    }
    PlaySound(m_footStepMusicId, !OwnerIsLocalPlayer());
}

void ActorView::PlayOnGroundEffect() {
    const auto* transform = _owner ? _owner->transformComponent() : nullptr;
    auto* effects = EffectLevelManager::sharedInstance();
    if (!transform || !effects) return;
    const auto* actor = _owner->actorDataComponent();
    const int32_t steps = actor ? actor->GetActorPersonalityIdByType(PbProtocol::EPT_FootSteep) : 0;
    const auto* row = steps != 0 ? Tables().GetFootSteepInfosDataByID(steps) : nullptr;
    effects->AddEffect(row ? row->gfx_path_2 : onGroundEffectPath, _owner.Get(), transform->GetPosition(), true, -1,
                       false, 1, true);
}

Transform* ActorView::GetRandomSkillBone() {
    const auto count = static_cast<int32_t>(skillBones.size());
    if (count == 0) return nullptr;
    if (curIndex < 0 || curIndex >= count) curIndex = count - 1;
    std::swap(skillBones[curIndex], skillBones[Random::Range(0, curIndex)]);
    return skillBones[curIndex--].Get();
}

void ActorView::SetGrenad2Bone(const GameEntity& grenade) {
    Transform* bone = GetRandomSkillBone();
    const auto* transform = grenade.transformComponent();
    if (!bone || !transform || !transform->GetRoot()) return;
    transform->GetRoot()->SetParent(bone);
    transform->GetRoot()->SetLocalPosition({});
}

}  // namespace Quillory
