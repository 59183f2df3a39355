#include "assets/pools/AssetPool.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/match/SceneInfoComponent.h"
#include "engine/scene/ComponentClass.h"
#include "ui/battleinfo/tips/BattleTipsController.h"
#include "ui/battleinfo/tips/IngameBattleTipsView.h"
#include "ui/framework/visibility/UIGameObjectExt.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Markers.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

void IngameBattleTipsView::CreateView(SceneObject&) {
    targetTips = HudText::Find(targetTipsParent.Get(), "targetTips");
    reviveTimeTips = HudText::Find(reviveTimeTipsParent.Get(), "targetTips");
    milestoneTips = HudText::Find(milestoneTipsParent.Get(), "milestoneTips");
    killTips = HudText::Find(killTipsParent.Get(), "KillTips");
}

/// In modes with two players per camp, shows a marker over the partner.
class FriendTipsController final : public UIController<IngameBattleTipsView> {
    void SetUp() override {
        const SceneInfoComponent* scene = GetSceneInfo();
        if (scene && scene->isTwoPlayerMode) friendPlayer = FindEntity(scene->friendPlayerIndex);
        Place(AssetPool::OutScreenPosition);
    }

    void PlaceMarkers() override {
        Place(HudUtil::PlayerMarkerPosition(friendPlayer.Get(), HudUtil::MarkerHeightOf(*m_View)));
    }

    void Place(const Vector3& position) {
        if (m_View->friendTipsObject) m_View->friendTipsObject->GetTransform().SetLocalPosition(position);
    }

    EntityRef friendPlayer;
};

/// The window for messages in the middle of the screen. Takes the `PlayerDataModel` as its second argument. Hidden
/// until the fight starts.
class IngameBattleTipsWindow final : public HostWindow<IngameBattleTipsView> {
    void SetUp(const ScriptValues& args) override {
        AddController<BattleTipsController>(HudUtil::ModelAt<PlayerDataModel>(args, 1));
        AddController<FriendTipsController>();
    }

    void Attach(const ScriptValues&) override {
        if (!IsReconnect()) UIGameObjectExt::UIWindowSetActiveExt(*gameObject(), false);
        mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Bind<&IngameBattleTipsWindow::TriggerAnimation>(this));
    }

    void TriggerAnimation() { UIGameObjectExt::UIWindowSetActiveExt(*gameObject(), true); }
};

REGISTER_COMPONENT(IngameBattleTipsView)
REGISTER_WINDOW(IngameBattleTipsWindow)

}  // namespace Quillory
