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

/// Owns the battle server inside the game. It answers only while `TurnServer` has switched its road on.
class GameServer final : public Component, public IManager {
public:
    GameServer();
    ~GameServer() override;

    bool Init() override;
    void Terminate() override { ShutDown(); }

    /// Ends the battle. The server's handlers stay, ready for the next one.
    void ClearEntity();
    /// The server's world, there from `Init` on.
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

/// The item of the player's actor on the local server, as the scripts choose it; 0 when they don't.
int32_t GetPlayerActorID();
/// Ends the local server's battle.
void ClearGuideEntity();

}  // namespace Quillory
