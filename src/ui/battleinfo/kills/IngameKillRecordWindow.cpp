#include "engine/scene/ComponentClass.h"
#include "ui/battleinfo/common/HostWindow.h"
#include "ui/battleinfo/kills/KillRecordController.h"
#include "ui/battleinfo/kills/KillRecordViews.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

/// Holds the kill feed. Takes the `PlayerDataModel`.
class IngameKillRecordWindow final : public HostWindow<IngameKillRecordView> {
    void OnCreateView(const ScriptValues& args) override {
        const IngameKillRecordView& view = BindView();
        AddController<KillRecordController>(HudUtil::ModelAt<PlayerDataModel>(args, 0));
        if (Transform* feed = view.KillViewContentLeft.Get())
            feed->SetLocalPosition(feed->LocalPosition() + HudUtil::At(view.KillViewLPosOffset, HudUtil::GameMode()));
    }
};

REGISTER_COMPONENT(KillInfoItemView)
REGISTER_COMPONENT(IngameKillRecordView)
REGISTER_WINDOW(IngameKillRecordWindow)

}  // namespace Quillory
