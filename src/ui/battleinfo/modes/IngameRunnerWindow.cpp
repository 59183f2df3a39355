#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "core/events/RaiseEvent.h"
#include "engine/scene/ComponentClass.h"
#include "ui/battleinfo/modes/IngameRunnerController.h"
#include "ui/battleinfo/modes/ModeHud.h"
#include "ui/hud/buttons/Controls.h"
#include "ui/hud/common/DynamicObjects.h"
#include "ui/hud/common/EventReactions.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Playback.h"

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

/// The HUD of the parkour mode. It replaces the main battle window.
class IngameRunnerWindow final : public HostWindow<IngameRunnerView> {
    using Self = IngameRunnerWindow;

    void SetUp(const ScriptValues&) override { AddController<IngameRunnerController>(); }

    void Attach(const ScriptValues&) override {
        HudUtil::ActivateJoystick(IsReconnect());
        HudUtil::PlayCloseAnimation(m_View->windowAnimation);
        mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Bind<&Self::OnStart>(this));
        HudUtil::CloseDuringBreaks(mEvents, m_View->windowAnimation);
        mEvents.Listen(Quillory_ECS_UI_BattleGroundGameOver, Bind<&Self::OnGameOver>(this));
        mDynamicObjects.Listen(mEvents, m_View->fullEffectRoot, false);
    }

    void OnCloseView() override {
        mDynamicObjects.Clear();
        HostWindow::OnCloseView();
    }

    void OnStart() {
        HudUtil::ActivateJoystick(true);
        HudUtil::PlayOpenAnimation(m_View->windowAnimation);
        if (auto* weapon = GetPlayerComponent<WeaponComponent>()) weapon->enable = false;
        // Runners have no weapon, so they need no crosshair.
        RaiseEvent(Quillory_ECS_UI_Hide_CorssHair);
    }

    void OnGameOver() {
        constexpr int32_t kRaceIsOver = 3;
        if (auto* animator = GetPlayerComponent<AnimatorComponent>()) animator->SetInteger("Dead", kRaceIsOver);
    }

    DynamicObjects mDynamicObjects;
};

REGISTER_COMPONENT(IngameRunnerView)
REGISTER_WINDOW(IngameRunnerWindow)

}  // namespace Quillory
