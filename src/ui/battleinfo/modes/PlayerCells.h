#pragma once

#include <vector>

#include "core/events/Subscriptions.h"
#include "ecs/world/GameEntity.h"
#include "ui/hud/common/IngamePlayerInfoView.h"

namespace Quillory {

/// Gives the players of the camps their cells in a mode's window, and keeps the cells' death masks right.
class PlayerCells : public Tracked {
public:
    using List = std::vector<Ref<IngamePlayerInfoView>>;

    /// What else the window writes into a cell, with each refresh.
    Delegate<void(const GameEntity&, IngamePlayerInfoView&)> onRefresh;

    /// Who has no cell yet gets the first free one: of `blue` in the local camp, else of `red`. Free cells are hidden.
    /// A cell is free again when its actor is gone.
    void Bind(const List& blue, const List& red = {});
    /// Writes an actor's cell anew; nothing for an actor without a cell.
    void Refresh(const GameEntity* actor);
    /// Listens to who dies or comes back, and refreshes his cell.
    void Listen(Subscriptions& events);

private:
    struct Holder {
        EntityRef actor;
        Ref<IngamePlayerInfoView> cell;
    };

    void Seat(GameEntity& actor, const List& cells, bool isSameSide);
    bool IsFree(const Ref<IngamePlayerInfoView>& cell) const;
    IngamePlayerInfoView* CellOf(const GameEntity* actor) const;
    void OnActor(const EvtParam& told) { Refresh(told.eParam); }

    std::vector<Holder> m_kActorInfoMap;
};

}  // namespace Quillory
