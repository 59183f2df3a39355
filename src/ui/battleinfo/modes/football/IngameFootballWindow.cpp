#include "battle/events/WeaponEvents.h"
#include "battle/match/rounds/SceneScoreComponent.h"
#include "core/events/RaiseEvent.h"
#include "engine/scene/ComponentClass.h"
#include "ui/battleinfo/common/InfoUtil.h"
#include "ui/battleinfo/modes/football/FootBallControllers.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

void FootBallScoreController::SetUp() {
    mLeft = {m_View->blueScore, m_View->blueScoreBar};
    mRight = {m_View->redScore, m_View->redScoreBar};
}

void FootBallScoreController::Attach() {
    ModeHud::BindPartyButtons(mWidgets, m_View->PartyInfoButton, m_View->PartyInfoButton_2);
    mEvents.Listen(Quillory_ECS_UI_GameScoreChange, Told<&FootBallScoreController::DrawScores>(this));
}

void FootBallScoreController::DrawScores() {
    const auto* scores = GameCoreUtil::OfScene<SceneScoreComponent>();
    if (!scores) return;
    const auto firstOf = [&](bool ownCamp) {
        for (const auto& [camp, score] : scores->GetScore()) {
            if (ModeHud::IsOwnCamp(camp) == ownCamp) return score;
        }
        return 0;
    };
    if (mLeft.Draw(firstOf(true), ModeHud::VictoryScore()) != 0) InfoUtil::Open(m_View->LeftBarGet);
    if (mRight.Draw(firstOf(false), ModeHud::VictoryScore()) != 0) InfoUtil::Open(m_View->RightBarGet);
}

/// Football: scores and teams, the goals' banners, and the buttons of who has the ball.
class IngameFootballWindow final : public Window {
    using Self = IngameFootballWindow;

    template <class Step>
    void EachController(const Step& step) {
        Each(step, m_FootballModelController, m_FootBallShootController, m_FootBallScoreController);
    }

    void OnCreateView(const ScriptValues& args) override {
        m_FootballModelController.m_PlayerDataModel = HudUtil::ModelAt<PlayerDataModel>(args, 0);
        m_View = &need(gameObject()->GetComponent<IngameFootballView>(), "IngameFootballView");
        m_View->CreateView(*gameObject());
        EachController(CONTROLLER_STEP(CreateView(*m_View)));
    }

    void OnShow(const ScriptValues&) override {
        if (!m_View) return;
        OnHide();
        ScheduleUpdate();
        mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Told<&Self::OnFightStart>(this));
        mEvents.Listen(Quillory_ECS_UI_UserDefinedButtonOnSave, Told<&Self::ApplyButtonLayout>(this));
        mCells.Listen(mEvents);
        EachController(CONTROLLER_STEP(OnShow()));
        ModeHud::WaitForStart(m_View->windowAnimation);
        ApplyButtonLayout();
        mCells.Bind(m_View->m_kBluePlayerInfos, m_View->m_kRedPlayerInfos);
    }

    void Update(float) override { EachController(CONTROLLER_STEP(Update())); }

    void OnHide() override {
        UnscheduleUpdate();
        mEvents.Clear();
        EachController(CONTROLLER_STEP(OnHide()));
    }

    void OnCloseView() override {
        EachController(CONTROLLER_STEP(OnHide()));
        EachController(CONTROLLER_STEP(OnDestroy()));
    }

    void OnFightStart() {
        if (m_View->windowAnimation) m_View->windowAnimation->PlayOpenAnimation(Bind<&Self::ShowCrosshair>(this));
    }

    void ShowCrosshair() { RaiseEvent(HideCorssHairEvent{.isHidden = false}); }

    void ApplyButtonLayout() { need(Manager::Get<UIManager>(), "windows").SetWindowUserDefinedButton(*this); }

    Ref<IngameFootballView> m_View;
    FootBallModelController m_FootballModelController;
    FootBallShootController m_FootBallShootController;
    FootBallScoreController m_FootBallScoreController;
    PlayerCells mCells;
};

REGISTER_COMPONENT(IngameFootballView)
REGISTER_WINDOW(IngameFootballWindow)

}  // namespace Quillory
