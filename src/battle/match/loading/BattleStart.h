#pragma once

#include <string>
#include <vector>

#include "engine/base/Delegate.h"

namespace Quillory {

/// Loads a battle for the scripts: loads the scene, starts the battle and fills the asset pools.
class BattleStart {
public:
    /// Loads a battle. Cancels a previous load that is still running. `finish` is called once, unless the player leaves
    /// the battle stage first. If the scene can't be loaded, the script function "OnBattleSceneFailed" is called
    /// instead. Scripts also pass a list of resources, which isn't used: the room's data determines what to load.
    static void LauncherStart(const std::string& scene, const std::vector<std::string>& resPaths,
                              const OwnedDelegate<void()>& finish);
    /// Cancels the steps that run after the scene has been loaded.
    static void TerminateLoadingTask();

    /// Returns whether a battle is being loaded. Some systems do nothing until loading has finished.
    static bool PreloadingResource();
    /// Returns how long the scene of the last battle took to load, in milliseconds.
    static float loadBattleSceneCost();
    /// Returns how long the steps after loading the scene took for the last battle, in milliseconds.
    static float loadExtraResourceCost();
};

}  // namespace Quillory
