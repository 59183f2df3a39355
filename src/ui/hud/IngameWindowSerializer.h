#pragma once

#include "core/lua/binding/ScriptFunction.h"
#include "ui/hud/models/HudModels.h"

namespace Quillory {

class ChangeWeaponModel;

/// Makes the models of a battle, and opens the windows that its mode's row lists. The main window is the scripts' to
/// open.
class IngameWindowSerializer {
public:
    struct Scripts {
        /// The scripts' measurement of the ping to the lobby, called when the main window closes.
        ScriptFunction m_SnedPingToServer;
    };

    /// The models of the running battle, the same ones until it ends; none without a local player.
    static HudModels IngameModelSerialize();
    static void InitSendPingFunction(const ScriptFunction& function);

    static void ShowIngameWindow(int32_t rankScore);
    /// Opens the choice of the landing place, or the mode's windows for who comes back after it.
    static void ShowIngamePointSelectWindow(int32_t rankScore);

private:
    static bool _checkSceneStatus();
    static std::shared_ptr<ChangeWeaponModel> ChangeWeaponSerialize();
};

}  // namespace Quillory
