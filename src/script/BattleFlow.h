#pragma once

#include <string>
#include <vector>

#include "engine/base/Delegate.h"

namespace Quillory {

/// The body of a room's description. Stores it and asks for the battle stage; in a running battle it is a reconnection.
void StartBattle(std::string_view data);
/// From inside the battle stage: loads the scene and the battle.
void EnterBattle(const std::string& scene, const std::vector<std::string>& resPaths,
                 const OwnedDelegate<void()>& finish);

/// Leaving is these two: physics, layers and tools as the lobby has them, and the end of the battle itself. Both may
/// follow a load that was broken off, and may come twice.
void ExitBattle();
void DestroyBattleData();
void AssetsPoolClearAll();

/// The battle's camera, or else the one that stays.
void EnableFightCamera(bool enable);

}  // namespace Quillory
