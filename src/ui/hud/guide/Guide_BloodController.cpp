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
    static constexpr int kNoLayer = 0;

    void SetUp() override {
        using Self = Guide_BloodController;
        ShowLayer(kNoLayer);
        SetHpBarDivideLine();
        mPersistentEvents.Listen(Quillory_ECS_UI_HpChange, Bind<&Self::ShowBlood>(this));
        mPersistentEvents.Listen(Quillory_ECS_GamePlay_WeaponInfoChange, Bind<&Self::SetHpBarDivideLine>(this));
        mPersistentEvents.Listen(Quillory_ECS_UI_DamageInfoIgnoreAI, Bind<&Self::ShowDamageNum>(this));
    }

    void CloseView() override {
        UIController::CloseView();
        divideLineObjects.clear();
        mNumbers.Clear();
    }

    void ShowBlood(const HpChangeEvent& event) {
        const auto* actor = GetPlayerComponent<ActorDataComponent>();
        if (!m_View || !actor || !IsLocalPlayerIndex(event.actorIndex)) return;
        ShowLayer(LayerFor(HudUtil::Ratio(actor->curHp, actor->maxHp)));
    }

    /// Returns the layer of the low-health overlay for this part of the maximum health; `kNoLayer` if it is high.
    static int LayerFor(float healthRatio) {
        if (healthRatio > 0.8f) return kNoLayer;
        if (healthRatio > 0.6f) return 1;
        return healthRatio > 0.25f ? 2 : 3;
    }

    /// Shows a layer of the low-health overlay, and hides the others. Hidden layers stay active, but are moved off the
    /// screen.
    void ShowLayer(int visibleLayer) const {
        HudUtil::ShowByMoving(m_View->Blood, visibleLayer != kNoLayer);
        Animation* const layers[] = {m_View->Bloodlayer1.Get(), m_View->Bloodlayer2.Get(), m_View->Bloodlayer3.Get()};
        for (int i = 0; i < std::ssize(layers); ++i) {
            Animation* layer = layers[i];
            if (!layer) continue;
            const bool isVisible = i + 1 == visibleLayer;
            if (!isVisible) layer->Stop();
            if (isVisible && !layer->IsPlaying()) layer->Play();
            HudUtil::ShowByMoving(&layer->Object(), isVisible);
        }
    }

    void SetHpBarDivideLine() {
        // Remove the old lines first. The new ones can then reuse their objects, which go back to the pool.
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
