/*
 * Runs the local battle server inside the client by forwarding the manager's update calls to a
 * world module. `Launch` sets up the world's systems before the core modules, and `ShutDown` also
 * takes down the world first. Without a world, the updates do nothing.
 */
#include "battle/server/GameServer.h"

#include "battle/server/GameServerUtil.h"
#include "battle/server/ServerModules.h"
#include "core/lua/LuaManager.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/managers/Manager.h"
#include "engine/math/Numbers.h"

namespace Quillory {

GameServer::GameServer() = default;
GameServer::~GameServer() = default;

bool GameServer::Init() {
    Launch();
    return true;
}

void GameServer::Launch() {
    if (!mWorldModule) mWorldModule = std::make_unique<LocalServer::WorldModule>();
    mWorldModule->InitializeSystems();
    // Both modules are in the list before either is initialised. Each launch appends new ones, so
    // call `ShutDown` before launching again.
    sGameCoreModules.push_back(std::make_unique<LocalServer::LobbyModule>());
    sGameCoreModules.push_back(std::make_unique<LocalServer::GameServerModule>());
    for (const auto& module : sGameCoreModules) module->Init();
}

void GameServer::ShutDown() {
    if (mWorldModule) {
        mWorldModule->isClosed = true;
        // The world object itself is kept, and the next `Launch` reuses it.
        mWorldModule->InternalDestroy();
    }
    for (const auto& module : sGameCoreModules) module->Terminate();
    sGameCoreModules.clear();
}

void GameServer::ClearEntity() {
    if (mWorldModule) mWorldModule->DestroyAllEntities();
}

void GameServer::FixedUpdate() {
    if (mWorldModule) mWorldModule->FixedExecuteSystems();
}

void GameServer::Update() {
    if (mWorldModule) mWorldModule->ExecuteSystems();
}

void GameServer::LateUpdate() {
    if (mWorldModule) mWorldModule->Cleanup();
}

int32_t GetPlayerActorID() {
    auto* lua = Manager::Get<LuaManager>();
    // Lua returns the ID as a floating-point number. The result is 0 if there is no Lua manager.
    return lua ? ToInt(lua->InvokeLuaFunction<double>("GuideManager.GetPlayerActorId")) : 0;
}

void ClearGuideEntity() {
    auto* server = Manager::Get<GameServer>();
    if (!server) return;
    // Only the entities go; the world and the core modules stay.
    server->ClearEntity();
    LocalServer::GameServerUtil::ResetGameServerUtil();
}

SCRIPT_TABLE(Util) {
    exports.Function<&ClearGuideEntity>();
}

}  // namespace Quillory
