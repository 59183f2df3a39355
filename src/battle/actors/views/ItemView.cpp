#include "battle/actors/views/ItemView.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/boards/BloodValueManager.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/DamageEvents.h"
#include "battle/events/HealthEvents.h"
#include "engine/base/Debug.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

constexpr EventDefine kItemEvents[] = {Quillory_ECS_UI_DamageInfo, Quillory_ECS_UI_HpChange,
                                       Quillory_ECS_UI_EntityDestory};

}  // namespace

void ItemView::Init(GameEntity* gameEntity) {
    if (!TrySetOwner(gameEntity)) return Debug::LogError("_owner == null || _owner.BeDestory");
    for (const EventDefine id : kItemEvents) mEvents.Listen(id, Bind<&ItemView::OnEventHandler>(this));
    if (!isShowHp) return;

    InitBloodBar();
    RefreshCamp();
    if (const auto* actor = _owner->actorDataComponent()) SetHP(actor->curHp, actor->maxHp);
    // If this is an enemy's object whose bar is only shown after a hit, hides the bar. `OnUpdate` hides it again later.
    _initEnemyHideInfo();
    if (auto* battle = GetFightGame()) {
        battle->coreSchedule().AddFrameUpdator(Bind<&ItemView::OnUpdate>(this));
    }
}

void ItemView::Uinit() {
    if (!isActive) return;
    mEvents.Clear();
    if (auto* battle = GetFightGame()) {
        battle->coreSchedule().RemoveFrameUpdator(Bind<&ItemView::OnUpdate>(this));
    }
    EndEnemyHideInfo();
    UinitBloodBar();
    // Release the fill level and the opacity that the parts of the bar have shared.
    BloodValueManager::RecoverActorIndex(_ownerIndex);
    ClearOwner();
}

void ItemView::InitBloodBar() {
    if (!HasBloodBar()) return;
    // Only one of these bars is visible, so they share their fill level.
    for (const auto& bar : {_bloodUpdate, _enemyBloodUpdate})
        bar->Init(_ownerIndex, /*bBlood=*/true, /*bAlpha=*/true, /*bUseActorIndex=*/true);
    _hpInfoRotation->Init();
    // The background is always full, but fades in and out with the bars.
    if (auto* background = BackgroundBoard())
        background->Init(_ownerIndex, /*bBlood=*/false, /*bAlpha=*/true, /*bUseActorIndex=*/true);
}

void ItemView::UinitBloodBar() {
    // Intended, although the message doesn't say that there is no bar.
    if (!HasBloodBar()) return Debug::LogError("11111");
    _bloodUpdate->Uinit();
    _enemyBloodUpdate->Uinit();
    _hpInfoRotation->Uinit();
    if (auto* background = BackgroundBoard()) background->Uinit();
    SetPlayerInfoVisible(true);
}

void ItemView::SetHP(float val) {
    if (auto* bar = CampBar()) bar->BillboardClip(val);
}

void ItemView::SetHP(int32_t current, int32_t max) {
    if (max != 0) SetHP(static_cast<float>(current) / static_cast<float>(max));
}

void ItemView::SetEnemyHideInfoShowStatus(bool isShow) {
    if (isShowHp) HealthView::SetEnemyHideInfoShowStatus(isShow);
}

void ItemView::TriggerHurtAnimation() {
    if (!_owner || !TryStartHurtCooldown()) return;
    if (hurtMusicID != -1) PlaySound(hurtMusicID);
    if (auto* animator = _owner->animatorComponent()) animator->SetTrigger("Hurt1");
}

void ItemView::OnEventHandler(const Event& event) {
    if (!event.evtParam) return;
    const EvtParam& param = *event.evtParam;
    switch (event.evtName) {
        case Quillory_ECS_UI_EntityDestory:
            if (param.eParam && param.eParam->Index() == _ownerIndex) SetPlayerInfoVisible(false);
            break;
        case Quillory_ECS_UI_HpChange:
            if (const auto record = ReadEvent<HpChangeEvent>(param); IsOwnerIndex(record.actorIndex)) {
                SetHP(record.now, record.max);
            }
            break;
        case Quillory_ECS_UI_DamageInfo:
            if (const auto hit = ReadEvent<DamageInfoEvent>(param);
                hit.damage >= 1 && IsOwnerIndex(hit.victim) && !OwnerIsLocalPlayer()) {
                const GameEntity* source = FindEntity(hit.attacker);
                if (source && source->isLocalPlayer()) TriggerHurtAnimation();
            }
            break;
    }
}

REGISTER_COMPONENT(ItemView)

}  // namespace Quillory
