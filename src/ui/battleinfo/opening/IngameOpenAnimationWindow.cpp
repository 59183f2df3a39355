#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/events/RaiseEvent.h"
#include "engine/animation/Animation.h"
#include "engine/math/Random.h"
#include "engine/scene/ComponentClass.h"
#include "engine/text/Label.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "render/audio/AudioManager.h"
#include "ui/battleinfo/opening/BeginInformationController.h"
#include "ui/battleinfo/opening/OpeningViews.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

namespace {

SceneObject* PanelOf(const Ref<Animation>& animation) {
    return animation ? &animation->Object() : nullptr;
}

bool IsSingleBattleMode(int32_t mode) {
    using namespace PbProtocol;
    return mode == EGameModeType_BattleRoyale || mode == EGameModeType_PVE || mode == EGameModeType_CowBoy ||
           mode == EGameModeType_BattleRoyaleMulti || mode == EGameModeType_CowBoyMulti ||
           mode == EGameModeType_Parkour;
}

}  // namespace

void IngameOpenAnimationView::CreateView(SceneObject&) {
    TipsTitle = HudUtil::Find<Label>(PanelOf(TargetTips), "Mode_Target");
    TipsContent = HudUtil::Find<Label>(PanelOf(TargetTips), "Target_Text");
    TipsName = HudUtil::Find<Label>(PanelOf(TargetTips), "Scene_Name");
    Battle_TipsTitle = HudUtil::Find<Label>(PanelOf(Battle_TargetTips), "Strong_fish_target");
    Battle_TipsContent = HudUtil::Find<Label>(PanelOf(Battle_TargetTips), "Strong_fish_target/Text (1)");
    PVERankName = HudUtil::Find<Label>(PanelOf(Battle_TargetTips), "PVEtip/RankName");
}

void IngameOpenAnimationView::DestroyView() {
    TipsTitle = TipsContent = TipsName = Battle_TipsTitle = Battle_TipsContent = PVERankName = nullptr;
}

/// Shows the battle's goal once, chooses the music, and counts down to the start of a race. Takes the `PlayerDataModel`
/// as its argument.
class IngameOpenAnimationWindow final : public HostWindow<IngameOpenAnimationView> {
    void SetUp(const ScriptValues& args) override {
        isSingleBattle = IsSingleBattleMode(GameModelId());
        if (IsReconnect()) return;
        AddController<BeginInformationController>(HudUtil::ModelAt<PlayerDataModel>(args, 0), isSingleBattle);
        RaiseEvent(Quillory_ECS_UI_Hide_CorssHair);
    }

    void Attach(const ScriptValues&) override {
        using Self = IngameOpenAnimationWindow;
        ChooseMusic();
        mEvents.Listen(Quillory_ECS_UI_ReplayOpenAnimation, Bind<&Self::SkipTipsOnReconnect>(this));
        mEvents.Listen(Quillory_ECS_UI_TriggerBattleStartCountDown, Bind<&Self::RequestCountDown>(this));
    }

    void Tick(float deltaTime) override {
        StepTips();
        StepCountDown(deltaTime);
    }

    void OnHide() override {
        HostWindow::OnHide();
        if (auto* audio = Manager::Get<AudioManager>()) audio->StopMusic(/*isStopSceneMusic=*/true);
    }

    /// Chooses one of the game mode's music tracks at random.
    static void ChooseMusic() {
        const SceneInfoComponent* scene = GetSceneInfo();
        auto* audio = Manager::Get<AudioManager>();
        if (!audio || !scene || !scene->gameModeInfosData) return;
        const auto tracks = ValuesOf(scene->gameModeInfosData->musicID);
        if (tracks.empty()) return;
        const int32_t track = tracks[Random::Range(0, static_cast<int32_t>(tracks.size()))];
        // Despite its name, this function doesn't play the track, but only makes it the music of this battle.
        if (track != 0) audio->PlayReconectMusicByClipID(track);
    }

    /// After a reconnect, the panel with the goal isn't shown. Treats its animation as played, so that `StepTips` hides
    /// it.
    void SkipTipsOnReconnect() {
        if (IsReconnect()) isPlayTipsAnimation = true;
    }

    /// Plays the animation of the panel with the battle's goal once, then hides the panel.
    void StepTips() {
        const IngameOpenAnimationView& view = *m_View;
        const Ref<Animation>& panel = isSingleBattle ? view.Battle_TargetTips : view.TargetTips;
        if (!panel) return;

        if (!isPlayTipsAnimation) {
            // After a reconnect, the panel isn't shown.
            if (IsReconnect()) return;
            // In the monster mode, wait until the player has closed the window that introduces the level.
            if (Manager::Get<UIManager>()->ContainWindow("IngamePVEOpenShowWindow")) return;
            HudUtil::SetAlpha(PanelOf(panel), 1);
            // This label is only filled in the monster mode.
            HudUtil::Show(view.PVERankName, true);
            panel->Play();
            isPlayTipsAnimation = true;
        }

        if (isPlayFinishTipsAnimation || panel->IsPlaying()) return;
        // Hide the panel. Only one of the two was visible.
        HudUtil::SetAlpha(PanelOf(view.TargetTips), 0);
        HudUtil::SetAlpha(PanelOf(view.Battle_TargetTips), 0);
        HudUtil::Show(view.PVERankName, false);
        isPlayFinishTipsAnimation = true;
    }

    /// Called before a race. The players can't move until the countdown is over.
    void RequestCountDown() {
        AllowMoving(false);
        canShowCountDown = true;
    }

    /// Advances the countdown that `RequestCountDown` has started, by at most one step per frame: shows the first
    /// digit, then a lower one each second, and finally none. In the next frame, the race starts.
    void StepCountDown(float deltaTime) {
        if (!canShowCountDown || countDown == kCountDownOver) return;
        if (!isPlayCountDownAnimation) {
            isPlayCountDownAnimation = true;
            HudUtil::SetAlpha(PanelOf(m_View->CountDownTips), 1);
            ShowDigit();
        } else if (countDown > 0) {
            timer += deltaTime;
            if (timer < 1) return;
            timer -= 1;
            --countDown;
            ShowDigit();
        } else {
            AllowMoving(true);
            HudUtil::SetAlpha(PanelOf(m_View->CountDownTips), 0);
            countDown = kCountDownOver;
            RaiseEvent(Quillory_ECS_UI_TriggerBattleStartAnimation);
        }
    }

    /// Shows the digit `countDown`, and hides the others. The first text is the digit 1. There is no text for 0.
    void ShowDigit() {
        int32_t digit = 0;
        for (const auto& text : m_View->CountDownTipsText) {
            ++digit;
            HudUtil::Show(text, digit == countDown);
        }
    }

    static void AllowMoving(bool allowed) {
        if (FightGame* battle = GetFightGame()) battle->UnlockMove = allowed;
    }

    static constexpr int32_t kCountDownOver = -1;

    bool isSingleBattle = false;
    bool isPlayTipsAnimation = false, isPlayFinishTipsAnimation = false;
    bool canShowCountDown = false, isPlayCountDownAnimation = false;
    /// The visible digit; `kCountDownOver` once the race has started.
    int32_t countDown = 3;
    float timer = 0;
};

REGISTER_COMPONENT(IngameOpenAnimationView)
REGISTER_WINDOW(IngameOpenAnimationWindow)

}  // namespace Quillory
