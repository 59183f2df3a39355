#pragma once

#include <map>
#include <vector>

#include "battle/pve/areas/DynamicAreaData.h"
#include "ecs/framework/IComponent.h"

namespace Quillory {

struct DynamicAreaJobData {
    float radius = 0;
    Vector3 pos;
    int32_t areaIdx = 0;
};

/// The active areas of a battle. Attached to the scene entity.
class PVE2SceneAreaComponent final : public IComponent {
public:
    /// Whether an area was added or moved since the last check for areas that cancel each other.
    bool isAddNew = false;

    int32_t GetNewId() { return areaId++; }
    /// Adds an area. Replaces an existing one with the same ID.
    void AddArea(DynamicAreaData area);
    int32_t GetActiveAreaCount() const { return static_cast<int32_t>(dynamicAreas.size()); }
    /// Returns the area with this ID, or null if there is none.
    DynamicAreaData* GetAreaData(int32_t id);
    std::map<int32_t, DynamicAreaData>& GetAreaDataMap() { return dynamicAreas; }
    /// Replaces the contents of the buffer with the areas, sorted by ID.
    void GetJobData(std::vector<DynamicAreaJobData>& buffer) const;
    /// Removes expired areas, and stops their actions.
    void UpdateArea();

private:
    std::map<int32_t, DynamicAreaData> dynamicAreas;
    int32_t areaId = 0;
};

}  // namespace Quillory
