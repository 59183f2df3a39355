#include "battle/GameCoreUtil.h"
#include "battle/TimeManager.h"
#include "battle/match/SceneInfoComponent.h"
#include "engine/scene/ComponentClass.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Common.h"
#include "protocol/messages/TablesGToP.h"
#include "ui/hud/common/EventParams.h"
#include "ui/hud/common/WidgetListeners.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

class IngamePVERebirthView final : public PVEView {
public:
    Ref<Label> StageName, RestNum;
    /// The two buttons.
    Ref<SceneObject> Rebirth, Defeat;

    FIELDS(IngamePVERebirthView, StageName, RestNum, Rebirth, Defeat)
};

/// Holds the battle at the player's death, until he comes back for an advert or gives up. His revival resumes it.
class IngamePVERebirthWindow final : public Window {
    /// The template also serves the other modes, whose parts are switched off here.
    void OnCreateView(const ScriptValues&) override {
        _view = &need(gameObject()->GetComponentInChildren<IngamePVERebirthView>(true), "IngamePVERebirthView");
        for (Transform* child : std::vector(gameObject()->GetTransform().Children()))
            child->Object().SetActive(&child->Object() == &_view->Object());
    }

    void OnShow(const ScriptValues&) override {
        TimeManager::PauseFightGame(true);
        UnscheduleUpdate();
        ScheduleUpdate();
        const SceneInfoComponent* scene = GameCoreUtil::GetSceneInfo();
        if (!scene || !_view) return;
        mWidgets.Clear();
        mWidgets.OnClick(_view->Rebirth, Pressed<&IngamePVERebirthWindow::PveRecover>(this));
        mWidgets.OnClick(_view->Defeat, Pressed<&IngamePVERebirthWindow::PveExit>(this));
        PVEUtil::Write(_view->RestNum, "{0}", scene->remainNum);
        if (const auto* level = PVEUtil::LevelRow()) PVEUtil::WriteLocalized(_view->StageName, level->name, "Common");
        if (GameCoreUtil::IsAutoBattle()) PveExit();
    }

    void Update(float) override {
        const GameEntity* player = GameCoreUtil::LocalPlayer();
        if (player && HudUtil::IsDead(*player)) TimeManager::KeepPaused(true);
    }

    void OnHide() override {
        UnscheduleUpdate();
        mWidgets.Clear();
    }

    void PveRecover() { PVEUtil::WatchRewardAd(PbProtocol::EFetchRewardAdSourceType_PveRecover, 1); }
    void PveExit() { Send(PbProtocol::EmptyMsg(), PbProtocol::MSGID_C2BATTLE_QUITGAME); }

    Ref<IngamePVERebirthView> _view;
    WidgetListeners mWidgets;
};

REGISTER_COMPONENT(IngamePVERebirthView)
REGISTER_WINDOW(IngamePVERebirthWindow)

}  // namespace Quillory
