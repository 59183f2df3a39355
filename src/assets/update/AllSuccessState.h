#pragma once

#include "assets/update/StateManagerSingle.h"
#include "engine/scene/Routine.h"

namespace Quillory {

/// The end of the update: makes the object whose launcher starts the game.
class AllSuccessState final : public IState {
public:
    void Enter() override { GameEnter(); }

    static void GameEnter();
    /// Asks for the list of servers ahead of the game.
    static Routine _loadServerServerInfo();
};

}  // namespace Quillory
