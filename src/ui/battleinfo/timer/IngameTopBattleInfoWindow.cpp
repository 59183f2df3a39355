#include "engine/scene/ComponentClass.h"
#include "engine/text/Label.h"
#include "ui/battleinfo/common/HostWindow.h"
#include "ui/battleinfo/common/InfoUtil.h"
#include "ui/battleinfo/timer/IngameTopBattleInfoView.h"
#include "ui/battleinfo/timer/TimeInfoController.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/models/TimeInfoModel.h"

namespace Quillory {

void IngameTopBattleInfoView::CreateView(SceneObject& root) {
    if (!TimeText) TimeText = InfoUtil::Find<Label>(&root, "TimerRoot/Time");
    if (!VictoryTimeText) VictoryTimeText = InfoUtil::Find<Label>(&root, "TimerRoot/victoryRushTime");
    if (!GuideTipText) GuideTipText = InfoUtil::Find<Label>(&root, "guide_Tips/circle/circle");
}

/// Holds the clock, out of view until the fight's controls come. Takes the `TimeInfoModel`.
class IngameTopBattleInfoWindow final : public HostWindow<IngameTopBattleInfoView> {
    void OnCreateView(const ScriptValues& args) override {
        BindView();
        AddController<TimeInfoController>(HudUtil::ModelAt<TimeInfoModel>(args, 0));
    }

    void OnShow(const ScriptValues& args) override {
        using Self = IngameTopBattleInfoWindow;
        HostWindow::OnShow(args);
        mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Told<&Self::TriggerAnimation>(this));
        mEvents.Listen(Quillory_ECS_UI_TriggerUIAnimationHide, Told<&Self::TriggerAnimationHide>(this));
        if (!HudUtil::IsReconnect()) TriggerAnimationHide();
    }

    void TriggerAnimation() { InfoUtil::Open(m_View->windowAnimation); }
    void TriggerAnimationHide() { InfoUtil::Close(m_View->windowAnimation); }
};

REGISTER_COMPONENT(IngameTopBattleInfoView)
REGISTER_WINDOW(IngameTopBattleInfoWindow)

}  // namespace Quillory
