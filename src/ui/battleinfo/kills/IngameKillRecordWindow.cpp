#include "battle/BattleHelpers.h"
#include "engine/scene/ComponentClass.h"
#include "ui/battleinfo/kills/KillRecordController.h"
#include "ui/battleinfo/kills/KillRecordViews.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

/// The kill feed window. Takes the `PlayerDataModel` as its argument.
class IngameKillRecordWindow final : public HostWindow<IngameKillRecordView> {
    void SetUp(const ScriptValues& args) override {
        AddController<KillRecordController>(HudUtil::ModelAt<PlayerDataModel>(args, 0));
        if (Transform* feed = m_View->KillViewContentLeft.Get())
            feed->SetLocalPosition(feed->LocalPosition() + HudUtil::At(m_View->KillViewLPosOffset, GameModelId()));
    }
};

REGISTER_COMPONENT(KillInfoItemView)
REGISTER_COMPONENT(IngameKillRecordView)
REGISTER_WINDOW(IngameKillRecordWindow)

}  // namespace Quillory
