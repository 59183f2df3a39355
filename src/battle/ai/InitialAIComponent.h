#pragma once

#include "ecs/world/BattleTurns.h"

namespace Quillory {

/// Stores who controls an actor, and adds the components for local or remote control.
class InitialAIComponent final : public IComponent, public IBattleTurns {
public:
    /// Row of AIInfos for auto battle. If auto battle is on when the player spawns, the actor's own row takes
    /// precedence.
    static constexpr int32_t kAutoBattleRow = 2;

    /// ID of the player whose client controls the actor.
    int64_t controlId = 0;
    /// Whether the actor is a player's character.
    bool isRemotePlayer = false;
    bool isControllerAI = false;

    /// Called when the server reports who controls the actor. If that hasn't changed, the only effect is that a
    /// football may send its complete pose again.
    void SetData(int64_t controller, bool bRemotePlayer, bool bControllerIsAI);
    /// Turns auto battle on or off for the local player. Does nothing for other actors.
    void setAutoBattle(bool isAutoBattle);

    void OnAutoBattle(GameEntity&, bool on) override { setAutoBattle(on); }

private:
    bool IsControlledHere() const;
    void SetAILogic();
    void SetRemote();
    void SetPvEMonster();
    void SetFootBall();
    void _setFootBallNewSync();
    void _setFootBallDR();
};

}  // namespace Quillory
