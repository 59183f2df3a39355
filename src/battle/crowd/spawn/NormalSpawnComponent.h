#pragma once

#include <vector>

#include "battle/crowd/spawn/MonsterCreationRequest.h"
#include "battle/crowd/spawn/SpawnGroup.h"

namespace Quillory {

/// Groups of monsters that are about to appear. Attached to the scene entity.
class NormalSpawnComponent final : public IComponent {
public:
    /// `pendingSpawnGroups` contains groups whose monsters are still being created. `positionPendingInitList` contains
    /// complete groups, which appear after `MonsterBornDelayTime`.
    std::vector<SpawnGroup> pendingSpawnGroups, positionPendingInitList;

    void CreateGroupFromQueue(std::span<MonsterCreationRequest> queue);
    /// Removes the groups in `pendingSpawnGroups`. Complete groups still appear.
    void ClearGroup() { pendingSpawnGroups.clear(); }

private:
    void _createGroup(GroupCreationDataParams wanted);
};

}  // namespace Quillory
