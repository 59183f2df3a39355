#pragma once

#include "ecs/world/BattleTurns.h"

namespace Quillory {

/// Decides who drives an actor, this client or the network, and gives him the components for that.
class InitialAIComponent final : public IComponent, public IBattleTurns {
public:
    /// The row of AIInfos that plays for a player who hands over in mid-battle, or has none of his own.
    static constexpr int32_t kAutoBattleRow = 2;

    /// The id of the player whose client drives the actor.
    int64_t controlId = 0;
    /// Whether the actor is a player's character.
    bool isRemotePlayer = false;
    bool isControllerAI = false;

    /// Hands the actor over, at each change of control; told the same again, it changes nothing.
    void SetData(int64_t controller, bool bRemotePlayer, bool bControllerIsAI);
    /// Switches auto battle for the local player; does nothing for anybody else.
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
