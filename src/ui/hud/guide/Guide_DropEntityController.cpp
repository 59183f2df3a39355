#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/GameValues.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/events/RoundEvents.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/events/RaiseEvent.h"
#include "engine/animation/Animator.h"
#include "engine/time/Time.h"
#include "render/audio/AudioManager.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/guide/GuideController.h"
#include "ui/hud/guide/GuideControllers.h"
#include "ui/hud/models/PlayerDataModel.h"
#include "ui/hud/models/TimeInfoModel.h"

namespace Quillory {

namespace {

/// Ends the tutorial: pauses the battle, makes the player cheer, and shows a banner that counts down to the last step.
class Guide_DropEntityController final : public GuideControllerBase {
public:
    Guide_DropEntityController(std::shared_ptr<PlayerDataModel> players, std::shared_ptr<TimeInfoModel> clock)
        : m_PlayerDataModel(std::move(players)), m_TimeInfoModel(std::move(clock)) {}

private:
    /// Seconds between two updates of the countdown.
    static constexpr double m_UpdateInternal = 1;

    void SetUp() override {
        SetCounting(false);
        const SceneInfoComponent* scene = GetSceneInfo();
        totalCountDownTime = scene ? scene->rushtime : 0;
        mPersistentEvents.Listen(Quillory_ECS_UI_RushHour, Bind<&Guide_DropEntityController::_onEventHandler>(this));
    }
    void CloseView() override {
        SetCounting(false);
        UIController::CloseView();
    }

    void SetCounting(bool counting) {
        isStartCountDown = counting;
        BattleValues().isShowFishCountDown = counting;
    }

    /// Called when a camp has reached the winning score (`isCounting`), or has lost it again. In other battles, the
    /// camp must hold this score until a countdown ends. The tutorial pauses the battle, so the camp can't lose it any
    /// more, and the countdown only leads to the last step. `Tick` continues it, because it also runs during a pause.
    void _onEventHandler(const RushHourEvent& event) {
        SetCounting(event.isCounting);
        if (!event.isCounting) return;

        if (FightGame* battle = GetFightGame()) battle->SetPause(true);
        Cheer();
        currentTime = totalCountDownTime;
        m_LaterUpdateTime = Time::Now();  // The next update follows a second later.

        const bool ours = m_PlayerDataModel && event.camp == m_PlayerDataModel->LocalPlayerCampId;
        AudioManager* audio = AudioManager::sharedInstance();
        if (audio) audio->Play2DVoiceByClipID(HudUtil::ConfigInt(ours ? "achivegoal_self" : "achivegoal_enemy"));
    }

    static void Cheer() {
        const GameEntity* player = LocalPlayer();
        AnimatorComponent* animator = player ? player->animatorComponent() : nullptr;
        if (!animator) return;
        // End the animation that is currently playing.
        if (animator->actorAnimator) animator->actorAnimator->Rebind();
        animator->SetTrigger("Victory");
    }

    /// Called every frame. Continues the countdown by one each second, and ends the tutorial at 0.
    void Tick() override {
        if (!isStartCountDown || Time::Now() - m_LaterUpdateTime < m_UpdateInternal) return;
        currentTime = std::max(currentTime - 1, 0);
        m_LaterUpdateTime = Time::Now();
        isStartCountDown = currentTime > 0;
        ShowCountTimeAnim();
        if (currentTime > 0) return;

        // The tutorial is over.
        if (m_TimeInfoModel) m_TimeInfoModel->SetSceneRunning(false);
        SaveGuidePass();
        RaiseEvent(Quillory_ECS_UI_GuideStepGameOver);
    }

    void ShowCountTimeAnim() const {
        SceneObject* banner = m_View ? m_View->WinWaitTimeFinishObj.Get() : nullptr;
        if (!banner) return;
        banner->SetActive(true);
        if (auto* animation = banner->GetComponent<AnimationOperation>()) animation->PlayOpenAnimation();
        RaiseEvent(Quillory_ECS_UI_Hide_CorssHair);
    }

    std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    std::shared_ptr<TimeInfoModel> m_TimeInfoModel;
    /// Whether the countdown is running.
    bool isStartCountDown = false;
    /// `currentTime` is the remaining time, `totalCountDownTime` the length of the countdown. Both are in seconds.
    int32_t currentTime = 0, totalCountDownTime = 0;
    /// Game time of the countdown's last update.
    double m_LaterUpdateTime = 0;
};

}  // namespace

std::unique_ptr<GuideControllerBase> MakeGuideDropEntityController(std::shared_ptr<PlayerDataModel> players,
                                                                   std::shared_ptr<TimeInfoModel> clock) {
    return std::make_unique<Guide_DropEntityController>(std::move(players), std::move(clock));
}

}  // namespace Quillory
