#pragma once

#include <vector>

#include "battle/crowd/spawn/MonsterCreationRequest.h"
#include "battle/crowd/spawn/SpawnGroup.h"

namespace Quillory {

/// The groups of monsters that are about to appear; on the scene entity.
class NormalSpawnComponent final : public IComponent {
public:
    /// The groups that wait for their monsters, and those that have their places and wait for their moment.
    std::vector<SpawnGroup> pendingSpawnGroups, positionPendingInitList;

    void CreateGroupFromQueue(std::span<MonsterCreationRequest> queue);
    /// Drops the groups that wait for monsters. Those that have their places still appear.
    void ClearGroup() { pendingSpawnGroups.clear(); }

private:
    void _createGroup(GroupCreationDataParams wanted);
};

}  // namespace Quillory
