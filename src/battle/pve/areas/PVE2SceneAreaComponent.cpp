#include "battle/pve/areas/PVE2SceneAreaComponent.h"

namespace Quillory {

void PVE2SceneAreaComponent::AddArea(DynamicAreaData area) {
    const int32_t id = area.areaId;
    dynamicAreas.insert_or_assign(id, std::move(area));
    isAddNew = true;
}

DynamicAreaData* PVE2SceneAreaComponent::GetAreaData(int32_t id) {
    const auto found = dynamicAreas.find(id);
    return found == dynamicAreas.end() ? nullptr : &found->second;
}

void PVE2SceneAreaComponent::GetJobData(std::vector<DynamicAreaJobData>& buffer) const {
    buffer.clear();
    for (const auto& [id, area] : dynamicAreas) buffer.push_back({area.radius, area.pos, id});
}

void PVE2SceneAreaComponent::UpdateArea() {
    // Take expired areas out of the map first: stopping an action may end the battle.
    std::vector<DynamicAreaData> removeList;
    for (auto entry = dynamicAreas.begin(); entry != dynamicAreas.end();) {
        const auto area = entry++;
        if (area->second.IsOver()) removeList.push_back(std::move(dynamicAreas.extract(area).mapped()));
    }
    for (const DynamicAreaData& area : removeList) area.InterruptAction();
}

REGISTER_ENTITY_COMPONENT(PVE2SceneAreaComponent)

}  // namespace Quillory
