#pragma once

#include <vector>

#include "battle/crowd/spawn/MonsterCreationRequest.h"
#include "battle/crowd/spawn/SpawnGroup.h"

namespace Quillory {

/// Groups of monsters that are about to appear. Attached to the scene entity.
class NormalSpawnComponent final : public IComponent {
public:
    /// `pendingSpawnGroups` contains groups whose monsters are still being created. `positionPendingInitList` contains
    /// groups whose monsters all exist. They appear after `MonsterBornDelayTime` seconds.
    std::vector<SpawnGroup> pendingSpawnGroups, positionPendingInitList;

    void CreateGroupFromQueue(std::span<MonsterCreationRequest> queue);
    /// Discards the groups whose monsters are still being created. Groups whose monsters all exist still appear.
    void ClearGroup() { pendingSpawnGroups.clear(); }

private:
    void _createGroup(GroupCreationDataParams params);
};

}  // namespace Quillory
