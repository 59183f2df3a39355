#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/ActorEvents.h"
#include "battle/match/SceneInfoComponent.h"
#include "engine/scene/ComponentClass.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "ui/battleinfo/modes/ModeHud.h"
#include "ui/battleinfo/modes/ShowdownMusic.h"
#include "ui/battleinfo/modes/royale/MiniMapController.h"
#include "ui/hud/common/EventReactions.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

/// Shows how many players or teams are left. Keeps handling events while the window is hidden.
class SurvivingInfoController final : public UIController<IngameBattleRoyaleView> {
    void SetUp() override {
        SetSurvivingText();
        mPersistentEvents.Listen(Quillory_ECS_UI_SurvivingNum, Bind<&SurvivingInfoController::OnEliminated>(this));
    }

    void Tick() override { mShowdown.Update(); }

    void SetSurvivingText() {
        const SceneInfoComponent* scene = GetSceneInfo();
        if (!scene || !scene->gameModeInfosData) return;
        // In the mode with teams, the window counts the teams that are left instead of the players.
        const bool isMultiGameModel = scene->gameModeId == PbProtocol::EGameModeType_BattleRoyaleMulti;
        maxPlayer = isMultiGameModel ? scene->gameModeInfosData->campcnt : scene->gameModeInfosData->player_num;
        m_View->SurvivingNum.SetTextFormat("{0}", maxPlayer);
        m_View->SurvivingTitle.SetText(
            HudUtil::Localize(isMultiGameModel ? "Ingame_Chicken_Num" : "GameOver_LastNum", "Common"));
    }

    /// Called when the server reports the number of eliminated players or teams.
    void OnEliminated(const EvtParam& event) {
        if (!m_View) return;
        const int64_t left = int64_t{maxPlayer} - event.iParam;
        m_View->SurvivingNum.SetTextFormat("{0}", left);
        if (left == 2) mShowdown.Begin();
    }

    /// Number of players or teams at the start.
    int32_t maxPlayer = 0;
    ShowdownMusic mShowdown;
};

/// The battle royale window: the map, the number of survivors, and the player's energy cells.
class IngameBattleRoyaleWindow final : public HostWindow<IngameBattleRoyaleView> {
    void SetUp(const ScriptValues& args) override {
        AddController<MiniMapController>(MiniMapModel::ForLocalPlayer(), HudUtil::ModelAt<PlayerDataModel>(args, 0));
        AddController<SurvivingInfoController>();
    }

    void Attach(const ScriptValues&) override {
        const auto* actor = GetPlayerComponent<ActorDataComponent>();
        _showEnergyModeSelfEnergyCellNum(actor ? actor->GetNowInteger(PbProtocol::PROPERTY_DATA_TYPE_ENERGYCELL) : 0);
        HudUtil::CloseBeforeFight(m_View->windowAnimation);
        HudUtil::OpenWhenFightStarts(mEvents, m_View->windowAnimation);
        mEvents.Listen(Quillory_ECS_UI_EnergyCellRefresh, Bind<&IngameBattleRoyaleWindow::OnEnergyCells>(this));
    }

    void OnEnergyCells(const EnergyCellRefreshEvent& event) {
        if (IsLocalPlayer(event.actor)) _showEnergyModeSelfEnergyCellNum(event.count);
    }

    void _showEnergyModeSelfEnergyCellNum(int32_t count) const { m_View->EnergyText.SetTextFormat("{0}", count); }
};

REGISTER_COMPONENT(AirDropView)
REGISTER_COMPONENT(IngameBattleRoyaleView)
REGISTER_WINDOW(IngameBattleRoyaleWindow)

}  // namespace Quillory
