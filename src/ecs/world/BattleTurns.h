#pragma once

namespace Quillory {

class GameEntity;

/// Turns of a battle in which some components take part. A component adds this beside `IComponent` and overrides what
/// concerns it; nobody else needs to know its class.
class IBattleTurns {
public:
    virtual ~IBattleTurns() = default;

    /// The entity is about to be destroyed and still whole. Asked of `ActionV2Component`: its actions stop here.
    virtual void OnEntityDestroy(GameEntity&) {}
    /// The local player came back into the running battle.
    virtual void OnReconnect(GameEntity&) {}
    /// The local player hands his actor over to the machine, or takes it back. Asked of `InitialAIComponent`.
    virtual void OnAutoBattle(GameEntity&, bool) {}
    /// The battle is decided; its actors stay for the closing scene.
    virtual void OnGameOver(GameEntity&) {}
};

}  // namespace Quillory
