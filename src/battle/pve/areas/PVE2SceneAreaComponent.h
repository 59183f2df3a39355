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

/// The live areas of a battle; on the scene entity.
class PVE2SceneAreaComponent final : public IComponent {
public:
    /// Whether an area has come or moved since they were last held against each other.
    bool isAddNew = false;

    int32_t GetNewId() { return areaId++; }
    /// Adds an area, in place of one with its id.
    void AddArea(DynamicAreaData area);
    int32_t GetActiveAreaCount() const { return static_cast<int32_t>(dynamicAreas.size()); }
    /// The area of that id; none for an unknown one.
    DynamicAreaData* GetAreaData(int32_t id);
    std::map<int32_t, DynamicAreaData>& GetAreaDataMap() { return dynamicAreas; }
    /// Copies the areas in the order of their ids, in place of what the buffer held.
    void GetJobData(std::vector<DynamicAreaJobData>& buffer) const;
    /// Removes the areas that are over, and ends their actions.
    void UpdateArea();

private:
    std::map<int32_t, DynamicAreaData> dynamicAreas;
    int32_t areaId = 0;
};

}  // namespace Quillory
