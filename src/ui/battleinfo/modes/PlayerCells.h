#pragma once

#include <vector>

#include "core/events/Subscriptions.h"
#include "ecs/world/GameEntity.h"
#include "ui/hud/common/IngamePlayerInfoView.h"

namespace Quillory {

/// Assigns the players of both camps to the cells of a mode's window, and shows in their cells which players are dead.
class PlayerCells : public Tracked {
public:
    using List = std::vector<Ref<IngamePlayerInfoView>>;

    /// Called whenever a cell is refreshed, so that the window can add its own data.
    Delegate<void(const GameEntity&, IngamePlayerInfoView&)> onRefresh;

    /// Assigns a free cell to each player who has none: in `blue` for the local player's camp, otherwise in `red`.
    /// Hides the remaining free cells. The cell of a destroyed actor becomes free again.
    void Bind(const List& blue, const List& red = {});
    /// Updates the cell of an actor. Does nothing if the actor has no cell.
    void Refresh(const GameEntity* actor);
    /// From now on, refreshes the cell of each player who dies or respawns.
    void Listen(Subscriptions& events);

private:
    struct Holder {
        EntityRef actor;
        Ref<IngamePlayerInfoView> cell;
    };

    void AssignCell(GameEntity& actor, const List& cells, bool isSameSide);
    bool IsFree(const Ref<IngamePlayerInfoView>& cell) const;
    IngamePlayerInfoView* CellOf(const GameEntity* actor) const;
    void OnActor(const EvtParam& event) { Refresh(event.eParam); }

    std::vector<Holder> m_kActorInfoMap;
};

}  // namespace Quillory
