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
        mEvents.Listen(Quillory_ECS_UI_ReplayOpenAnimation, EventHandler<&Self::SkipTipsOnReconnect>(this));
        mEvents.Listen(Quillory_ECS_UI_TriggerBattleStartCountDown, EventHandler<&Self::RequestCountDown>(this));
    }

    void Tick(float deltaTime) override {
        StepTips();
        StepCountDown(deltaTime);
    }

    void OnHide() override {
        HostWindow::OnHide();
        if (auto* audio = Manager::Get<AudioManager>()) audio->StopMusic(true);
    }

    static void ChooseMusic() {
        const SceneInfoComponent* scene = GetSceneInfo();
        auto* audio = Manager::Get<AudioManager>();
        if (!audio || !scene || !scene->gameModeInfosData) return;
        const auto tracks = ValuesOf(scene->gameModeInfosData->musicID);
        if (tracks.empty()) return;
        const int32_t track = tracks[Random::Range(0, static_cast<int32_t>(tracks.size()))];
        if (track != 0) audio->PlayReconectMusicByClipID(track);
    }

    void SkipTipsOnReconnect() { isPlayTipsAnimation |= IsReconnect(); }

    void StepTips() {
        const IngameOpenAnimationView& view = *m_View;
        const Ref<Animation>& panel = isSingleBattle ? view.Battle_TargetTips : view.TargetTips;
        if (!panel) return;
        if (!isPlayTipsAnimation) {
            if (IsReconnect() || Manager::Get<UIManager>()->ContainWindow("IngamePVEOpenShowWindow")) return;
            HudUtil::SetAlpha(PanelOf(panel), 1);
            HudUtil::Show(view.PVERankName, true);
            panel->Play();
            isPlayTipsAnimation = true;
        }
        if (isPlayFinishTipsAnimation || panel->IsPlaying()) return;
        HudUtil::SetAlpha(PanelOf(view.TargetTips), 0);
        HudUtil::SetAlpha(PanelOf(view.Battle_TargetTips), 0);
        HudUtil::Show(view.PVERankName, false);
        isPlayFinishTipsAnimation = true;
    }

    void RequestCountDown() {
        UnlockMove(false);
        canShowCountDown = true;
    }

    /// Advances the countdown by at most one step per frame.
    void StepCountDown(float deltaTime) {
        if (!canShowCountDown) return;
        if (!std::exchange(isPlayCountDownAnimation, true)) {
            HudUtil::SetAlpha(PanelOf(m_View->CountDownTips), 1);
            ShowDigit();
        } else if (countDown > 0) {
            if ((timer += deltaTime) < 1) return;
            timer -= 1;
            --countDown;
            ShowDigit();
        } else if (countDown == 0) {
            UnlockMove(true);
            HudUtil::SetAlpha(PanelOf(m_View->CountDownTips), 0);
            countDown = -1;
            RaiseEvent(Quillory_ECS_UI_TriggerBattleStartAnimation);
        }
    }

    void ShowDigit() {
        int32_t digit = 0;
        for (const auto& text : m_View->CountDownTipsText) HudUtil::Show(text, ++digit == countDown);
    }

    static void UnlockMove(bool unlocked) {
        if (FightGame* battle = GetFightGame()) battle->UnlockMove = unlocked;
    }

    bool isSingleBattle = false;
    bool isPlayTipsAnimation = false, isPlayFinishTipsAnimation = false;
    bool canShowCountDown = false, isPlayCountDownAnimation = false;
    /// The visible digit; -1 once the countdown is over.
    int32_t countDown = 3;
    float timer = 0;
};

REGISTER_COMPONENT(IngameOpenAnimationView)
REGISTER_WINDOW(IngameOpenAnimationWindow)

}  // namespace Quillory
