#include "ui/battleinfo/modes/PlayerCells.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/match/SceneInfoComponent.h"
#include "ui/battleinfo/modes/ModeHud.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void PlayerCells::SetViews(const List& blue, const List& red) {
    const SceneInfoComponent* scene = GetSceneInfo();
    if (!scene) return;
    std::erase_if(m_kActorInfoMap, [](const AssignedCell& assigned) { return !assigned.actor; });
    for (const auto& [camp, actors] : scene->m_kCampActorEntityMap) {
        const bool isOwnCamp = IsOwnCamp(camp);
        for (const EntityRef& actor : actors) {
            if (actor && !CellOf(&*actor)) AssignCell(*actor, isOwnCamp ? blue : red, isOwnCamp);
        }
    }
    for (const List* cells : {&blue, &red}) {
        for (const auto& cell : *cells) HudUtil::Show(cell, !IsFree(cell));
    }
}

void PlayerCells::AssignCell(GameEntity& actor, const List& cells, bool isSameSide) {
    const auto cell =
        std::ranges::find_if(cells, [this](const auto& candidate) { return candidate && IsFree(candidate); });
    if (cell == cells.end()) return;
    (*cell)->InitPlayerInfo(actor, isSameSide);
    m_kActorInfoMap.push_back({&actor, *cell});
    Refresh(&actor);
}

bool PlayerCells::IsFree(const Ref<IngamePlayerInfoView>& cell) const {
    return std::ranges::none_of(m_kActorInfoMap,
                                [&](const AssignedCell& assigned) { return assigned.cell.Get() == cell.Get(); });
}

IngamePlayerInfoView* PlayerCells::CellOf(const GameEntity* actor) const {
    for (const AssignedCell& assigned : m_kActorInfoMap) {
        if (assigned.actor && &*assigned.actor == actor) return assigned.cell.Get();
    }
    return nullptr;
}

void PlayerCells::Refresh(const GameEntity* actor) {
    IngamePlayerInfoView* cell = CellOf(actor);
    SceneInfoComponent* scene = GetSceneInfo();
    if (!cell || !scene) return;
    onRefresh(*actor, *cell);
    const bool dead = IsDead(*actor);
    HudUtil::Show(cell->m_kDeathMask, dead);
    if (dead) cell->StartTimer(scene->ReviveTime());
}

void PlayerCells::Listen(Subscriptions& events) {
    events.Listen(Quillory_ECS_UI_Player_Die, Bind<&PlayerCells::OnActor>(this));
    events.Listen(Quillory_ECS_UI_Player_Recover, Bind<&PlayerCells::OnActor>(this));
}

}  // namespace Quillory
