#include "engine/scene/ComponentClass.h"
#include "engine/text/Label.h"
#include "ui/battleinfo/timer/IngameTopBattleInfoView.h"
#include "ui/battleinfo/timer/TimeInfoController.h"
#include "ui/hud/common/EventReactions.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/models/TimeInfoModel.h"

namespace Quillory {

void IngameTopBattleInfoView::CreateView(SceneObject& root) {
    if (!TimeText) TimeText = HudUtil::Find<Label>(&root, "TimerRoot/Time");
    if (!VictoryTimeText) VictoryTimeText = HudUtil::Find<Label>(&root, "TimerRoot/victoryRushTime");
    if (!GuideTipText) GuideTipText = HudUtil::Find<Label>(&root, "guide_Tips/circle/circle");
}

/// The clock window. Takes the `TimeInfoModel` as its argument. Hidden until the fight starts.
class IngameTopBattleInfoWindow final : public HostWindow<IngameTopBattleInfoView> {
    void SetUp(const ScriptValues& args) override {
        AddController<TimeInfoController>(HudUtil::ModelAt<TimeInfoModel>(args, 0));
    }

    void Attach(const ScriptValues&) override {
        HudUtil::OpenWhenFightStarts(mEvents, m_View->windowAnimation);
        HudUtil::CloseDuringBreaks(mEvents, m_View->windowAnimation);
        HudUtil::CloseBeforeFight(m_View->windowAnimation);
    }
};

REGISTER_COMPONENT(IngameTopBattleInfoView)
REGISTER_WINDOW(IngameTopBattleInfoWindow)

}  // namespace Quillory
