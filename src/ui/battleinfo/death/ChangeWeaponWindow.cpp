#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "engine/base/Debug.h"
#include "engine/scene/Routine.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"
#include "ui/battleinfo/death/ChangeWeaponController.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/models/ChangeWeaponModel.h"

namespace Quillory {

/// Lets a dead player choose a weapon for the next respawn. Takes the `ChangeWeaponModel` as its argument when it is
/// created. When it is shown, it may receive an `EvtParam` with the player's index in `iParam2`; it then updates the
/// model to the player's current weapon.
class ChangeWeaponWindow final : public HostWindow<ChangeWeaponView> {
    void SetUp(const ScriptValues& args) override {
        m_Model = HudUtil::ModelAt<ChangeWeaponModel>(args, 0);
        const SceneInfoComponent* scene = GetSceneInfo();
        if (!m_Model || !scene || !scene->sceneInfosData) return;
        // Without a valid mode, show no weapons.
        const int32_t mode = scene->sceneInfosData->game_mode_id;
        if (!Tables().GetGameModeInfosDataByID(mode)) return Debug::LogError("not find game mode id: {0}", mode);
        m_ChangeWeaponController = &AddController<ChangeWeaponController>(m_Model);
    }

    /// If the caller passes the index of the local player, first marks the player's current weapon as chosen.
    void OnShow(const ScriptValues& args) override {
        if (const auto event = HudUtil::ModelAt<EvtParam>(args, 0)) {
            // Without a player, there is no weapon to mark, so leave the window as it is.
            const GameEntity* player = LocalPlayer();
            if (!player || player->BeDestory()) return;

            const int32_t playerIndex = event->iParam2;
            const bool isForLocalPlayer = playerIndex != 0 && IsLocalPlayerIndex(playerIndex);
            const auto* weapons = player->GetComponent<WeaponReloadComponent>();
            if (weapons && isForLocalPlayer)
                UpdateCurrentWeaponID(weapons->GetSkinIdByFlag(PbProtocol::EPlayerUseWeaponFlag_Main));
        }
        HostWindow::OnShow(args);
    }

    /// Instead of playing an animation, tells the player that they will get the chosen weapon after the next respawn.
    Routine OnHideAnimation() override {
        if (m_ChangeWeaponController) m_ChangeWeaponController->showScrollView();
        co_await NextFrame{};
    }

    void UpdateCurrentWeaponID(int32_t skinId) {
        if (m_Model) m_Model->SetCurrentMainWeaponId(skinId);
    }

    std::shared_ptr<ChangeWeaponModel> m_Model;
    ChangeWeaponController* m_ChangeWeaponController = nullptr;
};

REGISTER_WINDOW(ChangeWeaponWindow)

}  // namespace Quillory
