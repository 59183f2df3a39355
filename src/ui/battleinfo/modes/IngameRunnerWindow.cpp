#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/events/HudEvents.h"
#include "battle/weapons/WeaponComponent.h"
#include "core/events/RaiseEvent.h"
#include "engine/scene/ComponentClass.h"
#include "ui/battleinfo/common/InfoUtil.h"
#include "ui/battleinfo/modes/IngameRunnerController.h"
#include "ui/battleinfo/modes/ModeHud.h"
#include "ui/framework/windows/Window.h"
#include "ui/hud/common/DynamicObjects.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory {

void IngameRunnerView::CreateView(SceneObject&) {
    for (const auto& tip : runnerPosTips) {
        const SceneObject* object = tip ? &tip->Object() : nullptr;
        runnerDisTips.push_back(HudText::Find(object, "Num"));
        runnerNameTips.push_back(HudText::Find(object, "Name"));
    }
}

void IngameRunnerView::DestroyView() {
    runnerDisTips.clear();
    runnerNameTips.clear();
}

/// The parkour, which has this window in place of the main one.
class IngameRunnerWindow final : public Window {
    using Self = IngameRunnerWindow;

    void OnCreateView(const ScriptValues&) override {
        IngameRunnerView& view = need(gameObject()->GetComponent<IngameRunnerView>(), "IngameRunnerView");
        m_View = &view;
        view.CreateView(*gameObject());
        m_IngameRunnerController.CreateView(view);
    }

    void OnShow(const ScriptValues&) override {
        if (!m_View) return;
        OnHide();
        m_IngameRunnerController.OnShow();
        PlayClosing();
        mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Told<&Self::OnStart>(this));
        mEvents.Listen(Quillory_ECS_UI_TriggerUIAnimationHide, Told<&Self::PlayClosing>(this));
        mEvents.Listen(Quillory_ECS_UI_BattleGroundGameOver, Told<&Self::OnGameOver>(this));
        mEvents.Listen<&Self::LoadToDynamic>(this);
        ScheduleUpdate();
    }

    void Update(float) override { m_IngameRunnerController.Update(); }

    void OnHide() override {
        mEvents.Clear();
        UnscheduleUpdate();
    }

    void OnCloseView() override {
        mOverlays.Clear();
        if (m_View) m_View->DestroyView();
        m_IngameRunnerController.CloseView();
    }

    void OnStart() {
        InfoUtil::Open(m_View->windowAnimation);
        if (auto* weapon = HudUtil::OfPlayer<WeaponComponent>()) weapon->enable = false;
        // He has nothing to aim with.
        RaiseEvent(Quillory_ECS_UI_Hide_CorssHair);
    }

    void PlayClosing() { InfoUtil::Close(m_View->windowAnimation); }

    void OnGameOver() {
        constexpr int32_t kRaceIsOver = 3;
        if (auto* animator = HudUtil::OfPlayer<AnimatorComponent>()) animator->SetInteger("Dead", kRaceIsOver);
    }

    void LoadToDynamic(const LoadToDynamicEvent& told) {
        if (told.isShown) mOverlays.Show(told.path, m_View->fullEffectRoot.Get(), false);
        else mOverlays.Hide(told.path, false);
    }

    Ref<IngameRunnerView> m_View;
    IngameRunnerController m_IngameRunnerController;
    DynamicObjects mOverlays;
};

REGISTER_COMPONENT(IngameRunnerView)
REGISTER_WINDOW(IngameRunnerWindow)

}  // namespace Quillory
