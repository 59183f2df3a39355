#pragma once

#include "ecs/world/BattleTurns.h"

namespace Quillory {

/// Decides who drives an actor, this client or the network, and gives him the components for that.
class InitialAIComponent final : public IComponent, public IBattleTurns {
public:
    /// The row of AIInfos that plays for a player who hands over in mid-battle, or has none of his own.
    static constexpr int32_t kAutoBattleRow = 2;

    /// The player whose client drives him.
    int64_t controlId = 0;
    /// He is a player's character.
    bool isRemotePlayer = false;
    bool isControllerAI = false;

    /// For each change of control; told the same again, it changes nothing.
    void SetData(int64_t controller, bool bRemotePlayer, bool bControllerIsAI);
    /// Only for the local player.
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
