#pragma once

#include "core/lua/binding/ScriptFunction.h"
#include "ui/hud/models/HudModels.h"

namespace Quillory {

class ChangeWeaponModel;

/// Creates the models shared by the battle windows, and opens the windows that the table GameModeInfos lists for the
/// current mode. `IngameBaseWindow` isn't one of them; it is opened by scripts.
class IngameWindowSerializer {
public:
    /// Functions that scripts have registered.
    struct Scripts {
        /// Measures the ping to the lobby. Called when the main window closes.
        ScriptFunction m_SnedPingToServer;
    };

    /// Returns the current battle's models, creating them on the first call. Despite its name, serializes nothing. The
    /// models are empty if there is no local player.
    static HudModels IngameModelSerialize();
    static void InitSendPingFunction(const ScriptFunction& function);

    /// Opens the current mode's windows when the battle starts. `rankScore` is the player's score in the ranking.
    static void ShowIngameWindow(int32_t rankScore);
    /// Opens the window in which players choose where to land. If the player reconnects after the time for this choice,
    /// opens the mode's windows instead.
    static void ShowIngamePointSelectWindow(int32_t rankScore);

private:
    /// Returns whether players can still choose where to land. Only checks this after a reconnect, and otherwise
    /// returns true.
    static bool _checkSceneStatus();
    static std::shared_ptr<ChangeWeaponModel> ChangeWeaponSerialize();
};

}  // namespace Quillory
