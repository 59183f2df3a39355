#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/TimeManager.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/pve/areas/PVE2SceneAreaComponent.h"
#include "battle/pve/skills/SideOverlaps.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// Cancels an area if its action is in the interrupt list of an overlapping enemy area (see `DynamicAreaData::Init`). A
/// cancelled area still takes effect once, and ends in the same step.
class PVEDynamicAreaInterruptJobSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    PVEDynamicAreaInterruptJobSystem() : CommonSystem(Matcher::AllOf<PVE2SceneAreaComponent>()) {}

    void FixedExecute() override {
        auto* areas = GetSceneComponent<PVE2SceneAreaComponent>();
        const GameEntity* player = LocalPlayer();
        // `isAddNew` is also set when an area has moved.
        if (!areas || !areas->isAddNew || !player || !player->actorDataComponent()) return;
        if (!mBoxes.ClearIfSceneIsReady()) return;
        AddBoxes(*areas, player->actorDataComponent()->Camp);
        CancelOverlappedAreas(*areas);
        areas->isAddNew = false;
    }

private:
    /// For each action that can cancel areas: the actions whose areas it cancels.
    static const auto& CancelledActions() { return BattleValues().interruptAreaCreateActionIdsDic; }

    /// Adds a box for each area. For areas that can cancel others, also adds a probe, which finds the enemy boxes that
    /// it overlaps. Its ID is the area's action, which determines what the area can cancel.
    void AddBoxes(PVE2SceneAreaComponent& areas, int32_t playerCamp) {
        for (const auto& [id, area] : areas.GetAreaDataMap()) {
            const auto side = area.camp == playerCamp ? SideOverlaps::Role : SideOverlaps::Monster;
            mBoxes.Add(side, area.Box(), id);
            const bool canCancelOthers = CancelledActions().contains(area.srcActionId);
            if (canCancelOthers) mBoxes.AddProbe(side, {.posBound = area.Box(), .id = area.srcActionId});
        }
    }

    /// Cancels areas by moving their end into the past.
    void CancelOverlappedAreas(PVE2SceneAreaComponent& areas) {
        mBoxes.ForEachOverlap([&](int32_t cancellingAction, int32_t areaId) {
            constexpr int64_t kMillisecondsAgo = 10;
            DynamicAreaData& area = need(areas.GetAreaData(areaId), "overlapped area");
            if (CancelledActions().at(cancellingAction).contains(area.srcActionId))
                area.destroyTime = TimeManager::GetServerTime() - kMillisecondsAgo;
        });
    }

    SideOverlaps mBoxes;
};

REGISTER_SYSTEM(PVEDynamicAreaInterruptJobSystem)

}  // namespace Quillory
