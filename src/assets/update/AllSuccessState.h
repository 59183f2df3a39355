#pragma once

#include "assets/update/StateManagerSingle.h"
#include "engine/scene/Routine.h"

namespace Quillory {

/// The last state of the update. Starts the game by creating an object with the component `Startup`.
class AllSuccessState final : public IState {
public:
    void Enter() override { GameEnter(); }

    /// Ends the update, and starts the game.
    static void GameEnter();
    /// Downloads the server list, then enters the game, even if the download fails.
    static Routine _loadServerServerInfo();
};

}  // namespace Quillory
