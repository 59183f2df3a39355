#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/DamageEvents.h"
#include "battle/events/HealthEvents.h"
#include "protocol/messages/Enums.h"
#include "ui/framework/visibility/Visibility.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/guide/GuideControllers.h"
#include "ui/hud/health/DamageNumbers.h"
#include "ui/hud/health/DivideLines.h"

namespace Quillory {

namespace {

/// In the tutorial, shows the low-health overlay, the dividing lines on the player's health bar, and the damage dealt
/// by the player.
class Guide_BloodController final : public GuideControllerBase {
    void SetUp() override {
        using Self = Guide_BloodController;
        ShowLevel(0);
        SetHpBarDivideLine();
        mPersistentEvents.Listen<&Self::ShowBlood>(this);
        mPersistentEvents.Listen(Quillory_ECS_GamePlay_WeaponInfoChange, EventHandler<&Self::SetHpBarDivideLine>(this));
        mPersistentEvents.Listen(Quillory_ECS_UI_DamageInfoIgnoreAI, EventHandler<&Self::ShowDamageNum>(this));
    }

    void CloseView() override {
        UIController::CloseView();
        divideLineObjects.clear();
        mNumbers.Clear();
    }

    void ShowBlood(const HpChangeEvent& event) {
        const auto* actor = GetPlayerComponent<ActorDataComponent>();
        if (!m_View || !actor || !IsLocalPlayerIndex(event.actorIndex)) return;
        const float ratio = HudUtil::Ratio(actor->curHp, actor->maxHp);
        ShowLevel(ratio > 0.8f ? 0 : ratio > 0.6f ? 1 : ratio > 0.25f ? 2 : 3);
    }

    void ShowLevel(int level) const {
        HudUtil::ShowByMoving(m_View->Blood, level != 0);
        int layerLevel = 0;
        for (Animation* layer : {m_View->Bloodlayer1.Get(), m_View->Bloodlayer2.Get(), m_View->Bloodlayer3.Get()}) {
            const bool isVisible = ++layerLevel == level;
            if (!layer) continue;
            if (!isVisible) layer->Stop();
            if (isVisible && !layer->IsPlaying()) layer->Play();
            HudUtil::ShowByMoving(&layer->Object(), isVisible);
        }
    }

    void SetHpBarDivideLine() {
        divideLineObjects.clear();
        const auto* actor = GetPlayerComponent<ActorDataComponent>();
        if (actor && m_View) divideLineObjects = CreateDivideLine(m_View->PlayerHpBarImage.Get(), actor->maxHp);
    }

    void ShowDamageNum(const DamageInfoEvent& hit) {
        if (!m_View || !IsLocalPlayerIndex(hit.attacker)) return;
        mNumbers.DamageTips(m_View->DamageNumRoot.Get(), hit.damage,
                            hit.partOrColor == PbProtocol::EActorPartType_Head);
    }

    std::vector<PooledUIObject> divideLineObjects;
    DamageNumbers mNumbers;
};

}  // namespace

std::unique_ptr<GuideControllerBase> MakeGuideBloodController() {
    return std::make_unique<Guide_BloodController>();
}

}  // namespace Quillory
