#pragma once

#include <vector>

#include "battle/crowd/spawn/FormationGroup.h"
#include "battle/crowd/spawn/MonsterCreationRequest.h"

namespace Quillory {

/// All formations of monsters in the battle. Attached to the scene entity.
class BoidsFormationComponent final : public IComponent {
public:
    std::vector<FormationGroup> formationGroups;
    float FormationDismissDistance = 5;

    void Reactivate(Entity&) override;

    void CreateGroupFromQueue(std::span<MonsterCreationRequest> queue);
    void OnGameEntityDestroy(const GameEntity& entity);
    /// Removes formations that have broken up, or whose monsters were all destroyed.
    void CleanUpGroup();
    void ClearWaitGroup() { formationGroups.clear(); }

private:
    void _createGroup(GroupCreationDataParams params);
};

}  // namespace Quillory
