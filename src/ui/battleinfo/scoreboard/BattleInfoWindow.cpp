#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/match/MatchTips.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/weapons/aiming/WeaponCrossHairComponent.h"
#include "engine/base/Debug.h"
#include "protocol/messages/TablesQToW.h"
#include "ui/battleinfo/scoreboard/BattleInfoView.h"
#include "ui/battleinfo/scoreboard/PlayerInfoController.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/hud/buttons/Controls.h"
#include "ui/hud/common/EventReactions.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void BattleInfoView::CreateView(SceneObject& root) {
    Button_Mask = HudUtil::Find(&root, "Mask");
    const SceneObject* panel = HudUtil::Find(&root, "BattleInfo_Bg");
    Txt_MapInfo_MapName = HudText::Find(panel, "MapInfo_Title/MapInfo_MapName");
    Txt_BattleInfo_RuleContent = HudText::Find(panel, "MapInfo_Title/MapInfo_RuleTitle/BattleInfo_RuleContent");
    BattleContent_Blue = HudUtil::Find(panel, "Scroll View/Viewport/Content/BattleContent_Blue");
    BattleContent_Red = HudUtil::Find(panel, "Scroll View/Viewport/Content/BattleContent_Red");
    animation = root.GetComponent<AnimationOperation>();
}

/// The scoreboard. While it is visible, the player can't turn, and the crosshair is hidden. A tap closes the
/// scoreboard.
class BattleInfoWindow final : public HostWindow<BattleInfoView> {
    void SetUp(const ScriptValues&) override {
        mPersistentWidgets.OnDown(m_View->Button_Mask, Bind<&BattleInfoWindow::OnMask>(this));
        AddController<PlayerInfoController>();
    }

    void OnShow(const ScriptValues& args) override {
        const SceneInfoComponent* scene = GetSceneInfo();
        if (!scene || !scene->sceneInfosData) return Debug::LogError("_sceneInfo == null");
        m_View->Txt_MapInfo_MapName.SetText(IngameText(scene->sceneInfosData->name));
        m_View->Txt_BattleInfo_RuleContent.SetTextFormat(IngameText(scene->sceneInfosData->descript), scene->score);
        HostWindow::OnShow(args);
        HudUtil::EnableSteering(false);
        if (auto* cross = GetPlayerComponent<WeaponCrossHairComponent>()) cross->HideCrossHair();
    }

    void OnHide() override {
        HostWindow::OnHide();
        HudUtil::EnableSteering(true);
        if (auto* cross = GetPlayerComponent<WeaponCrossHairComponent>()) cross->ShowCrossHair();
    }

    Routine OnShowAnimation() override { return HudUtil::PlayAndWait(m_View->animation, true); }
    Routine OnHideAnimation() override { return HudUtil::PlayAndWait(m_View->animation, false); }

    void OnMask() { HudUtil::HideWindow(*this, true); }
};

REGISTER_WINDOW(BattleInfoWindow)

}  // namespace Quillory
