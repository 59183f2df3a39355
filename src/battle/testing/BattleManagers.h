#pragma once

#include "assets/pools/AssetPoolManager.h"
#include "battle/FightGame.h"
#include "core/events/EventManager.h"
#include "core/managers/SimpleMgrContainer.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

/// Starts the managers that a battle needs. Assets and tables must be available already.
inline FightGame& StartBattleManagers() {
    auto& managers = SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>();
    managers.RegisterManager<EventManager>("global");
    managers.RegisterManager<ProfileManager>("global");
    managers.RegisterManager<FightGame>("global");
    managers.RegisterManager<AssetPoolManager>("global");
    if (!managers.Init()) throw Error("the battle's managers did not start");
    return *Manager::Get<FightGame>();
}

}  // namespace Quillory
