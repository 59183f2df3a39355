#pragma once

#include <vector>

#include "core/events/Subscriptions.h"
#include "ecs/world/GameEntity.h"
#include "ui/hud/common/IngamePlayerInfoView.h"

namespace Quillory {

/// Manages a list of players in a battle window: assigns each player to a cell of the list, and marks dead players.
class PlayerCells : public Tracked {
public:
    using List = std::vector<Ref<IngamePlayerInfoView>>;

    /// Called whenever a cell is refreshed, so that the window can add its own data.
    Delegate<void(const GameEntity&, IngamePlayerInfoView&)> onRefresh;

    /// Assigns a free cell to each player who has none. Players on the local player's side get a cell from the list
    /// `blue`, all others from `red`. Hides the cells that no player needs. If an actor was destroyed, its cell is free
    /// again.
    void SetViews(const List& blue, const List& red = {});
    /// Updates an actor's cell, if there is one.
    void Refresh(const GameEntity* actor);
    /// Starts listening for players who die or respawn, and refreshes their cells.
    void Listen(Subscriptions& events);

private:
    struct AssignedCell {
        EntityRef actor;
        Ref<IngamePlayerInfoView> cell;
    };

    void AssignCell(GameEntity& actor, const List& cells, bool isSameSide);
    bool IsFree(const Ref<IngamePlayerInfoView>& cell) const;
    IngamePlayerInfoView* CellOf(const GameEntity* actor) const;
    void OnActor(const EvtParam& event) { Refresh(event.eParam); }

    std::vector<AssignedCell> m_kActorInfoMap;
};

}  // namespace Quillory
