#pragma once

#include <array>

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Lets the models of the crowd follow their logic, which moves in steps; on the scene entity.
class SceneAIAgentsTransformComponent final : public IComponent {
public:
    /// The most models that follow. Those of further monsters stay where they are.
    static constexpr size_t MAX_CACHE_SIZE = 500;

    void OnEntityAdded(GameEntity& entity);
    void OnEntityRemoved(const GameEntity& entity);
    /// Moves the models, once a frame.
    void UpdateTransformJobs();

private:
    std::array<EntityRef, MAX_CACHE_SIZE> mSlots;
};

}  // namespace Quillory
