#pragma once

#include <map>

#include "assets/pools/PoolHandle.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

struct DropEntityBornPointInfo;

/// Items drop at fixed positions of the map (drop points). If the server has announced the next drop at a point, shows
/// a countdown and an effect there. Attached to the scene entity.
class DropEntityRefreshComponent final : public IComponent {
public:
    static constexpr const char* dropEntityBornPointInfoPath = "MapInfos/{0}_dropEntityBornPointInfo";
    static constexpr const char* refreshObjPath = "Prefab/SceneItem/DropEntityRefresh";
    static constexpr const char* refreshEffectPath = "PrefabManagement/High/GFX/GFX_Healing_Charging";

    /// Sets when the next item will drop at the given drop point: a server time in milliseconds, or 0 for never. If a
    /// countdown is already visible, its total duration doesn't change.
    void SetRefreshTime(int32_t point, int64_t time) { dropEntityRefreshDic[point].due = time; }
    /// Shows a countdown at each point of the map where the server has announced the drop of an item. Called in each
    /// fixed step.
    void Refresh();

    void InternalDestroy() override;

private:
    struct Point {
        /// Server time of the next drop in milliseconds; 0 if no drop has been announced.
        int64_t due = 0;
        /// The countdown and the effect. Empty while they aren't visible.
        PooledObject marker, effect;
    };

    void LoadDropEntityBornPointInfo();
    static void CreateDropEntityRefreshAtlas(Point& point, const Vector3& position, float refreshTime);
    static void CreateRefreshEffect(Point& point, const Vector3& position);
    static void DealocateDropEntityRefershAtlas(Point& point);

    std::shared_ptr<const DropEntityBornPointInfo> dropEntityBornPointInfo;
    /// Whether the game has tried to load the drop points. Stays true after a failure, so that loading isn't repeated.
    bool mLoaded = false;
    /// All drop points for which a drop was ever announced. The keys are the numbers of the points, starting at 1.
    std::map<int32_t, Point> dropEntityRefreshDic;
};

}  // namespace Quillory
