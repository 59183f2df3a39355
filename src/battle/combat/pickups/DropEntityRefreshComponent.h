#pragma once

#include <map>

#include "assets/pools/Loan.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

struct DropEntityBornPointInfo;

/// A dial and an effect on each point whose next drop the server has announced; on the scene entity.
class DropEntityRefreshComponent final : public IComponent {
public:
    static constexpr const char* dropEntityBornPointInfoPath = "MapInfos/{0}_dropEntityBornPointInfo";
    static constexpr const char* refreshObjPath = "Prefab/SceneItem/DropEntityRefresh";
    static constexpr const char* refreshEffectPath = "PrefabManagement/High/GFX/GFX_Healing_Charging";

    /// Sets when the next drop comes, in milliseconds of the server's clock; 0 for none. A running dial keeps its span.
    void SetRefreshTime(int32_t point, int64_t time) { dropEntityRefreshDic[point].due = time; }
    /// Does the work of one fixed step.
    void Refresh();

    void InternalDestroy() override;

private:
    struct Point {
        int64_t due = 0;
        LentObject marker, effect;
    };

    void LoadDropEntityBornPointInfo();
    static void CreateDropEntityRefreshAtlas(Point& point, const Vector3& position, float refreshTime);
    static void CreateRefreshEffect(Point& point, const Vector3& position);
    static void DealocateDropEntityRefershAtlas(Point& point);

    std::shared_ptr<const DropEntityBornPointInfo> dropEntityBornPointInfo;
    /// Whether the points were loaded, also when there was nothing to load.
    bool mLoaded = false;
    std::map<int32_t, Point> dropEntityRefreshDic;
};

}  // namespace Quillory
