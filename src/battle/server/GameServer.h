#pragma once

#include <memory>
#include <vector>

#include "core/managers/IManager.h"
#include "engine/scene/Component.h"

namespace Quillory {

namespace LocalServer {
class ISGameCoreModule;
class WorldModule;
}  // namespace LocalServer

/// Owns the battle server that runs inside the game. The client's messages only reach this server after a call of
/// `TurnServer(true)`.
class GameServer final : public Component, public IManager {
public:
    GameServer();
    ~GameServer() override;

    bool Init() override;
    void Terminate() override { ShutDown(); }

    /// Ends the battle. The message handlers stay registered for the next battle.
    void ClearEntity();
    /// Returns the server's world. Null before `Init`.
    LocalServer::WorldModule* worldModule() const { return mWorldModule.get(); }

protected:
    void FixedUpdate() override;
    void Update() override;
    void LateUpdate() override;

private:
    void Launch();
    void ShutDown();

    std::vector<std::unique_ptr<LocalServer::ISGameCoreModule>> sGameCoreModules;
    std::unique_ptr<LocalServer::WorldModule> mWorldModule;
};

/// Returns the item ID that the scripts have chosen for the player's actor on the local server, or 0.
int32_t GetPlayerActorID();
/// Ends the battle on the local server.
void ClearGuideEntity();

}  // namespace Quillory
