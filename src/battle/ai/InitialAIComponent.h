#pragma once

#include "ecs/world/BattleCallbacks.h"

namespace Quillory {

/// Stores which client controls an actor, and adds the components that this client needs to control or display it.
class InitialAIComponent final : public IComponent, public IBattleCallbacks {
public:
    /// Row in the table AIInfos whose behaviour tree controls the local player in auto battle. If auto battle is
    /// already enabled when the player spawns, the server can choose another row.
    static constexpr int32_t kAutoBattleRow = 2;

    /// ID of the player whose client controls the actor.
    int64_t controlId = 0;
    /// Whether the actor is the character of a player, not a bot.
    bool isRemotePlayer = false;
    bool isControllerAI = false;

    /// Called when the server reports which client controls the actor. `controller` is the ID of its player. Adds the
    /// components that this client needs to control or display the actor, and removes the others. The server may report
    /// the same client again.
    void SetData(int64_t controller, bool bRemotePlayer, bool bControllerIsAI);
    /// Turns auto battle on or off for the local player. Does nothing for other actors.
    void setAutoBattle(bool isAutoBattle);

    void OnAutoBattle(GameEntity&, bool on) override { setAutoBattle(on); }

private:
    bool IsControlledHere() const;
    /// Sets up a player or bot, or a monster with a behaviour tree.
    void SetAILogic();
    /// Sets up an actor that another client controls. This client only displays it.
    void SetRemote();
    /// Sets up a normal monster in the monster mode; elites and bosses are set up like bots.
    void SetPvEMonster();
    void SetFootBall();
    void _setFootBallNewSync();
    /// Makes this client send the movement of a ball or drone, or estimate it by dead reckoning (DR) if another client
    /// controls the object.
    void _setFootBallDR();
};

}  // namespace Quillory
