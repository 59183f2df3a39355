#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/TimeManager.h"
#include "battle/match/SceneInfoComponent.h"
#include "engine/scene/ComponentClass.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Common.h"
#include "protocol/messages/TablesGToP.h"
#include "ui/hud/BattleExit.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

class IngamePVERebirthView final : public PVEView {
public:
    Ref<Label> StageName, RestNum;
    /// Buttons for respawning and for giving up.
    Ref<SceneObject> Rebirth, Defeat;

    FIELDS(IngamePVERebirthView, StageName, RestNum, Rebirth, Defeat)
};

/// Pauses the battle when the player dies. The player can either watch an advert to respawn and resume the battle, or
/// give up.
class IngamePVERebirthWindow final : public HostWindow<IngamePVERebirthView> {
    /// Deactivates the parts of the template that belong to other modes.
    void SetUp(const ScriptValues&) override {
        for (Transform* child : std::vector(gameObject()->GetTransform().Children()))
            child->Object().SetActive(&child->Object() == &m_View->Object());
    }

    void Attach(const ScriptValues&) override {
        TimeManager::PauseFightGame(true);
        const SceneInfoComponent* scene = GetSceneInfo();
        if (!scene) return;
        mWidgets.OnClick(m_View->Rebirth, Bind<&IngamePVERebirthWindow::PveRecover>(this));
        mWidgets.OnClick(m_View->Defeat, Bind<&IngamePVERebirthWindow::PveExit>(this));
        HudUtil::WriteFormat(m_View->RestNum, "{0}", scene->remainNum);
        if (const auto* level = PVEUtil::LevelRow()) HudUtil::WriteLocalized(m_View->StageName, level->name, "Common");
        if (IsAutoBattle()) PveExit();
    }

    void Tick(float) override {
        const GameEntity* player = LocalPlayer();
        if (player && IsDead(*player)) TimeManager::KeepPaused(true);
    }

    void PveRecover() { PVEUtil::WatchRewardAd(PbProtocol::EFetchRewardAdSourceType_PveRecover, 1); }
    void PveExit() { SendQuitGame(); }
};

REGISTER_COMPONENT(IngamePVERebirthView)
REGISTER_WINDOW(IngamePVERebirthWindow)

}  // namespace Quillory
