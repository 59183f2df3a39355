#pragma once

#include <vector>

#include "battle/crowd/spawn/FormationGroup.h"
#include "battle/crowd/spawn/MonsterCreationRequest.h"

namespace Quillory {

/// The formations of a battle; on the scene entity.
class BoidsFormationComponent final : public IComponent {
public:
    std::vector<FormationGroup> formationGroups;
    float FormationDismissDistance = 5;

    void Reactivate(Entity&) override;

    void CreateGroupFromQueue(std::span<MonsterCreationRequest> queue);
    void OnGameEntityDestroy(const GameEntity& entity);
    /// Drops the formations that have broken up or died.
    void CleanUpGroup();
    void ClearWaitGroup() { formationGroups.clear(); }

private:
    void _createGroup(GroupCreationDataParams wanted);
};

}  // namespace Quillory
